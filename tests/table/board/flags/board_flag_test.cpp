#include "game/table/board/flags/board_flag_manager.h"
#include "tests/table/board/hand/player.h"

namespace {

/// Records changes of barriers as "owner +created -dissolved".
struct Announced {
    std::vector<std::string> changes;
    Object listener;

    Announced()
    {
        service<GameEvents>().barrier_set_changed.connect(
            &listener, [this](int owner, const Ids& created, const Ids& dissolved) {
                std::string text = fmt::format("{}", owner);
                for (const int cell : created)
                    text += fmt::format(" +{}", cell);
                for (const int cell : dissolved)
                    text += fmt::format(" -{}", cell);
                changes.push_back(text);
            });
    }
    std::vector<std::string> take() { return std::exchange(changes, {}); }
};

}

using Changes = std::vector<std::string>;

TEST(Flags, AShieldMarksEachVisibleBarrier)
{
    Player player;
    Announced announced;
    const auto has_shield = [&](int ring_index) {
        return player.match->find<BoardFlagManager>("BoardFlagManager")->get_flag(fmt::format("barrier_{}", ring_index))
            != nullptr;
    };
    player.open({on_ring(0, 2), on_ring(1, 7), on_ring(2, 20), on_ring(3, 20)});
    player.wait();
    EXPECT_TRUE(has_shield(20));
    EXPECT_TRUE(announced.take().empty()) << "the barrier already existed when the match began";

    player.roll(5, 1);
    player.turns().play_pawn_to_landing(0, PawnState::RING, 7);
    EXPECT_FALSE(has_shield(7)) << "the barrier only appears once the pawn has arrived";
    player.wait();
    EXPECT_TRUE(has_shield(7));
    player.turns().play_pawn_to_landing(2, PawnState::RING, 21);
    EXPECT_FALSE(has_shield(20)) << "the barrier disappears as soon as a pawn leaves";
    player.wait();
    EXPECT_EQ(announced.take(), (Changes{"0 +7", "0 -20"}));
}

TEST(Flags, UndoableMovesAreNotAnnounced)
{
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    player.open({on_ring(0, 2), on_ring(1, 7), on_ring(2, 20)});
    Announced announced;
    const auto* flags = player.match->find<BoardFlagManager>("BoardFlagManager");
    player.roll(5, 1);
    player.turns().play_pawn_to_landing(0, PawnState::RING, 7);
    player.wait();
    EXPECT_TRUE(flags->get_flag("barrier_7"));
    player.turns().undo_last_move();
    player.wait();
    EXPECT_FALSE(flags->get_flag("barrier_7"));
    EXPECT_TRUE(announced.take().empty());
}

TEST(Flags, ShowTheRanksOfFinishedSeats)
{
    Player player;
    player.setup->rules.win_format = WinFormat::FULL_RANKING;
    player.open({{0, -1, PawnState::HOME_LANE, 55}, {1, -1, PawnState::FINI, 56}, {2, -1, PawnState::FINI, 56},
        {3, -1, PawnState::FINI, 56}});
    int completed = 0;
    Object listener;
    service<GameEvents>().sanctuary_completed.connect(&listener, [&] { completed++; });
    const auto* flags = player.match->find<BoardFlagManager>("BoardFlagManager");
    player.roll(1, 1);
    player.wait();
    player.tree.run_for(2);
    EXPECT_TRUE(flags->get_flag("podium_0"));
    EXPECT_EQ(completed, 1);
}
