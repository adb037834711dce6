#pragma once
#include "engine/scene/tree.h"
#include "game/ludo/match/event_trace.h"
#include "game/ludo/match/headless_match.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/save_manager.h"
#include "tests/ludo/rules/board.h"
#include <gtest/gtest.h>

/// A match without a display, in which the test plays for the people. Records all signals.
struct Table {
    Tree tree;
    GameEvents& events;
    GameSetup& setup = service<GameSetup>();
    TurnManager& turns = service<TurnManager>();
    HeadlessMatch& match = tree.root().add<HeadlessMatch>();
    EventTrace trace{events};

    Table() : events((open_match(tree), service<GameEvents>())) { }

    /// Opens a match of two to four people. The pawns are placed according to `entries`, all others are in their yards.
    void open(const MatchRules& rules, int player_count = 2, const std::vector<Pawn>& entries = {},
        MatchPresenter* presenter = nullptr)
    {
        setup.rules = rules;
        setup.player_count = player_count;
        match.board.setup(setup.get_active_players());
        EXPECT_EQ(match.board.apply_scenario(entries), std::vector<std::string>());
        turns.setup(match.dice, match.board, presenter);
        match.computer.setup(turns);
        turns.start_from_scenario(0);
        trace.entries.clear();
    }
    void roll(int a, int b = -1)
    {
        match.dice.set_forced_pair(a, b);
        turns.request_roll();
    }
    const Pawn& pawn(int id) const { return *match.board.get_pawn_by_id(id); }

    /// Returns the names of all signals since the last call, one per line. The arguments are only added to those in
    /// `with_arguments`.
    std::string heard(std::string_view with_arguments = "")
    {
        std::string text;
        for (const auto& [signal, args] : std::exchange(trace.entries, {}))
            text += signal + (with_arguments.find(signal) == with_arguments.npos ? "" : " " + args.dump()) + "\n";
        return text;
    }
    /// Returns only these signals, with their arguments.
    std::string heard_of(std::string_view signals)
    {
        std::string text;
        for (const auto& [signal, args] : std::exchange(trace.entries, {}))
            if (signals.find(signal) != signals.npos)
                text += signal + " " + args.dump() + "\n";
        return text;
    }
};

/// Leaves the match within the signal with that number, like a listener that changes the scene.
class Leaver {
public:
    Leaver(Table& table, int announcement);
    bool has_left() const { return _has_left; }

private:
    Object _ear;
    int _heard = 0;
    bool _has_left = false;
};

/// Shows each movement for a second, and records all requests.
class SlowBoard : public MatchPresenter {
public:
    std::string log;
    PawnList shown; ///< the pawns when it caught up last

    Task<> move_pawn_visual(PawnMotion motion) override
    {
        log += fmt::format(
            "move {}{}{}\n", motion.pawn.id, motion.animate ? "" : " at once", motion.direct ? " direct" : "");
        co_await seconds(1);
    }
    Task<> capture_pawn_visual(CaptureInfo capture) override
    {
        EXPECT_LT(unsigned(capture.captured_pawn.player), unsigned(BoardConfig::PLAYER_COUNT));
        log += fmt::format("capture {}\n", capture.captured_pawn.id);
        co_await seconds(1);
    }
    Task<> undo_move_visual(std::vector<PawnChange> changes, int) override
    {
        log += fmt::format("undo {}\n", changes.size());
        co_await seconds(1);
    }
    Task<> catch_up_visual(PawnList pawns) override
    {
        log += fmt::format("catch up {}\n", pawns.size());
        shown = std::move(pawns);
        co_await seconds(1);
    }
    void refresh_capture_zone(int captor_id) override { log += fmt::format("zone {}\n", captor_id); }
    void request_selection(int, const Ids& pawn_ids) override { log += fmt::format("offer {}\n", pawn_ids.size()); }
    void suspend_offer() override { }
    void clear_offer() override { }
    void set_active_pawn_visual(int) override { }
};
