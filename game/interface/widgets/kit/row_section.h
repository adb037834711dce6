#pragma once
#include "engine/ui/widgets/long_list.h"
#include "game/interface/widgets/kit/tray.h"

/// A caption and a tray with any number of rows. Only the rows near the view exist.
class RowSection : public Section {
public:
    explicit RowSection(LongList::MakeRow make_row)
        : Section(""),
          list(add<Tray>().add<LongList>(std::move(make_row), 0.f))
    {
        hide();
    }
    /// Replaces the rows, but keeps the scroll position. The section is hidden while it has no rows.
    void set_rows(std::string caption, int count)
    {
        set_caption(std::move(caption));
        if (const int more = count - list.count(); more > 0)
            list.insert(list.count(), more);
        else
            list.remove(count, -more);
        list.change(0, count);
        set_visible(count > 0);
    }
    LongList& list;
};
