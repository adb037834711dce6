/*
 * Opens an arsenal match for the board tests and offers short checks of what its view shows. The
 * constructor's order matters: the setup is complete before the match opens, the session is
 * started before its first turn, and the view is looked up after the tree has run briefly.
 */
#pragma once
#include "game/table/arsenal/board/arsenal_board_view.h"
#include "game/table/arsenal/board/arsenal_device_view.h"
#include "game/table/arsenal/open.h"
#include "game/table/hud/open.h"
#include "tests/table/board/table.h"

/// An arsenal match with its board. Tests place objects by changing the session.
struct ArsenalOnBoard : BoardTable {
    ArsenalSession* session = nullptr;
    ArsenalBoardView* view = nullptr;

    /// People play the first `people` seats.
    explicit ArsenalOnBoard(int people = 1, GameSetup::Mode mode = GameSetup::VS_COMPUTER, int seed = 1)
    {
        open_arsenal(tree);
        setup->mode = mode;
        // With 0 people no seat is changed, which leaves a match without human seats.
        std::fill_n(setup->player_types.begin(), people, GameSetup::HUMAN);
        setup->freestyle_variant = FreestyleVariant::ARSENAL;
        open(std::uint64_t(seed));
        session = dynamic_cast<ArsenalSession*>(turns().arsenal());
        session->start(board().active_players, seed);
        session->begin_turn(turns().active_player());
        tree.run_for(0.1);
        view = match->find<ArsenalBoardView>("ArsenalBoardView");
    }
    void announce_state() { service<GameEvents>().freestyle_state_changed.emit(); }
    /// Makes the board show an event that the match has decided.
    void announce(const Json& event) { service<GameEvents>().freestyle_event.emit(event); }

    bool shows(std::string_view name) const { return view->find(name) != nullptr; }
    bool shows_gift(int ring_index) const
    {
        // A box that isn't on the board counts as showing no gift.
        const auto* box = view->find<ItemBox>(fmt::format("ItemBox{}", ring_index));
        return box && box->is_gift_shown();
    }
    // Marks are looked up by name in the pawn's socket, so the pawn must exist.
    bool has_mark(int pawn_id, std::string_view mark) const { return view->pawn(pawn_id)->socket.at(mark) != nullptr; }
};
