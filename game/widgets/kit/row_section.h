#pragma once
#include "engine/ui/widgets/long_list.h"
#include "game/widgets/kit/tray.h"

/// Rows that belong together, however many: a caption, and a tray on which only those near the view exist.
class RowSection : public Section {
public:
    explicit RowSection(LongList::MakeRow make_row)
        : Section(""),
          list(add<Tray>().add<LongList>(std::move(make_row), 0.f))
    {
        hide();
    }
    /// Hidden while there are none.
    void set_rows(std::string caption, int count)
    {
        set_caption(std::move(caption));
        list.reset(count);
        set_visible(count > 0);
    }
    LongList& list;
};
