/*
 * Declares the screen of saved matches, which loads its entries when it becomes ready and builds a
 * row for an entry on request.
 */
#pragma once
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/match/save_manager.h"

class ListRow;
class LongList;
class ScrollView;
class TopBar;

/// The matches that were saved on this device. A tap continues a match.
class LoadGameScreen : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/load_game_screen";

    LoadGameScreen();

protected:
    void ready() override { _refresh(); }

private:
    void _refresh();
    std::unique_ptr<ListRow> _make_row(int index);
    void _load(ListRow& row);
    void _offer_more(ListRow& row);

    // In the order of the list: row numbers from _list are indices into it.
    std::vector<SaveManager::Entry> _saves;
    ScrollView& _scroll;
    LongList& _list;
    EmptyState& _empty;
};
