#pragma once
#include "engine/base/flow.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class DashedRow;
class ListRow;
class LongList;

/// All online matches of the player, newest first, below their statistics.
class MatchHistoryScreen : public ListPage, public MatchHistoryDoor {
public:
    MatchHistoryScreen();

private:
    void ready() override;
    void _begin();
    Task<> _load_page();
    void _refresh();
    void _show_figures();

    std::vector<MatchHistoryEntry> _entries;
    std::string _cursor; ///< for the next page; "" if there is none
    std::string _error;
    Generation _pages;
    bool _is_loading = false;
    ListRow& _figures;
    LongList& _matches;
    DashedRow& _more;
    Label& _note;
};
