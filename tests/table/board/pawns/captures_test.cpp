/*
 * Follows captures from the dice to the prison and checks the order of the signals, the place of
 * the captor and the return of the victim. The tests force a roll, play a die with _play() and
 * wait until the board has shown the move, while Heard keeps the signals in order. Emotes are
 * replaced through a hook that must be set after a match is opened, because it belongs to the
 * pawns of that match. The last two tests cover the shockwave, first its numbers and then its
 * effect on the figures.
 */
#include "game/table/board/effects/pawn_shockwave.h"
#include "tests/table/board/hand/player.h"

namespace {

/// Records the signals while a move is shown, and where the pawn was.
struct Heard {
    std::vector<std::string> events;
    Object listener;

    explicit Heard(Player& player)
    {
        // Hides the member of the same name inside this constructor; note() still writes to the
        // member.
        auto& events = service<GameEvents>();
        events.pawn_step.connect(&listener, [this](const Pawn& pawn) { note("step", pawn.id); });
        events.capture_impact.connect(&listener, [this, &player](const Pawn& victim, const Pawn& captor) {
            note("impact", victim.id);
            // Read during the signal, because the captor may move on before the test looks.
            captor_at = player.figure(captor.id).position();
        });
        events.pawn_moved.connect(&listener, [this](const Pawn& pawn, int) { note("moved", pawn.id); });
    }
    void note(const char* name, int id) { events.push_back(fmt::format("{} {}", name, id)); }
    std::vector<std::string> take() { return std::exchange(events, {}); }

    Vec3 captor_at{0};
};

}

using Events = std::vector<std::string>;

static void _play(Player& player, int pawn_id, int value)
{
    player.turns().set_active_pawn(pawn_id);
    // Runs over a copy, since playing a die changes the pool. Only the first die of this value is
    // played, also after a double.
    for (const Die& die : DicePool(player.turns().dice_pool()))
        if (die.value == value) {
            player.turns().tap_die(die.id);
            break;
        }
}

static bool _has_lock(const Player& player, int pawn_id)
{
    return player.figure(pawn_id).find("CaptureLockIcon") != nullptr;
}

TEST(Captures, HitWhenTheCaptorLands)
{
    Player player;
    player.open({on_ring(0, 2), on_ring(1, 30), on_ring(2, 40), on_ring(9, 30)}); // pawn 9 is two cells ahead of pawn 0
    player.roll(2, 4);
    Heard heard(player);
    _play(player, 0, 2);
    player.wait();
    // Both steps come before the impact, and the move is reported last.
    EXPECT_EQ(heard.take(), (Events{"step 0", "step 0", "impact 9", "moved 0"}));
    // Pawn 9 counts from its own start: its 30 is cell 4 for the first seat, a difference of 26 on
    // the ring.
    EXPECT_EQ(heard.captor_at, player.cell(4));
    EXPECT_TRUE(_has_lock(player, 0));
    player.tree.run_for(1);
    // The victim needs this extra second to reappear in the prison after the board has finished
    // the move.
    EXPECT_EQ(player.figure(9).position(), player.board().capture_position(0, 0, 1));
    EXPECT_TRUE(player.figure(9).mesh_root.is_visible());
}

/// Imitates an emote with a hammer: the victim sinks before it is struck.
static Task<> _show_off(Player* player, CaptureInfo capture, Vec3* stood_at)
{
    *stood_at = player->pawns().get_pawn_body(0)->position();
    // The capture was passed by value, so it is still valid after the wait, when the hook has long
    // returned.
    player->pawns().begin_capture_choreography(capture);
    co_await seconds(1);
    EXPECT_TRUE(player->pawns().get_pawn_body(capture.captured_pawn.id)->mesh_root.is_visible())
        << "the victim has reappeared in the prison";
}

TEST(Captures, TheCaptorWaitsOneCellBeforeForItsEmote)
{
    Player player;
    // The victim is on cell 4, so the emote belongs on cell 3. From cell 2 the captor takes one
    // step first; from cell 3 it starts at once. In both cases the last step follows the impact.
    const struct {
        const char* from;
        Pawn captor;
        Events events;
    } cases[] = {
        {"two cells away", on_ring(0, 2), {"step 0", "impact 9", "step 0", "moved 0"}},
        {"next to it", on_ring(0, 3), {"impact 9", "step 0", "moved 0"}},
    };
    for (const auto& [from, captor, events] : cases) {
        player.open({captor, on_ring(1, 30), on_ring(2, 40), on_ring(9, 30)});
        Vec3 stood_at(0);
        player.pawns().capture_emote_hook = [&](ShownPawn, CaptureInfo capture, double) {
            return _show_off(&player, capture, &stood_at);
        };
        // The first die is the exact distance, 2 or 1, and the second is never played.
        player.roll(4 - captor.progress, 5);
        Heard heard(player);
        _play(player, 0, 4 - captor.progress);
        player.wait();
        EXPECT_EQ(heard.take(), events) << from;
        EXPECT_EQ(stood_at, player.cell(3)) << from;
        EXPECT_EQ(heard.captor_at, player.cell(3)) << from;
        EXPECT_EQ(player.figure(9).position(), player.board().capture_position(0, 0, 1));
    }
}

/// Checks that no other pawn stands there, and that the captor faces its victim.
static void _expect_scene_for(const Player& player, int captor, int victim)
{
    const PawnFigure& figure = player.figure(captor);
    // No figure may overlap the captor, including the victim.
    for (const Pawn& other : player.board().all_pawns)
        if (other.id != captor)
            EXPECT_GT(glm::distance(player.figure(other.id).position(), figure.position()), 0.13f) << "in " << other.id;
    const Vec3 to_victim = player.figure(victim).position() - figure.position();
    EXPECT_LT(glm::length(to_victim), 1.5f * LudoBoardLayout::CELL_PITCH);
    // A dot product above 0.99 allows about 8 degrees between the direction of view and the
    // victim.
    EXPECT_GT(glm::dot(glm::normalize(to_victim), figure.facing_direction()), 0.99f);
}

TEST(Captures, PlaceTheEmoteVisibly)
{
    // The victim is on the seventh cell, after a corner. The way there is free, or its last cells are occupied.
    enum Manner { STEPS, JUMP };
    const std::vector<Pawn> others[] = {{}, {on_ring(4, 45)}, {on_ring(4, 45), on_ring(5, 44)}, {on_ring(2, 6)}};
    for (const Manner manner : {STEPS, JUMP})
        for (const auto& standing : others)
            for (const int from : {1, 2, 6}) {
                // Each of the 24 combinations gets its own player, so no figure or hook is left
                // from another.
                Player player;
                std::vector<Pawn> pawns{on_ring(0, from), on_ring(1, 30), on_ring(9, 33)};
                pawns.insert(pawns.end(), standing.begin(), standing.end());
                player.open(pawns);
                int shown = 0;
                player.pawns().capture_emote_hook = [&](const ShownPawn& captor, const CaptureInfo& capture, double) {
                    _expect_scene_for(player, captor.id, capture.captured_pawn.id);
                    shown++;
                    // An empty task is an emote that takes no time. Only its scene matters here.
                    return Task<>();
                };
                const int steps = 7 - from;
                // From 1, 2 and 6 the captor needs 6, 5 and 1. The second die always differs from
                // the first, so the roll is no double.
                player.roll(steps, steps == 4 ? 3 : 4);
                if (manner == STEPS)
                    _play(player, 0, steps);
                else
                    player.turns().play_pawn_to_landing(0, PawnState::RING, 7);
                player.wait();
                EXPECT_EQ(shown, 1) << "from " << from << " with " << standing.size();
            }
}

TEST(Captures, HitBothPawnsOfABarrierTogether)
{
    Player player;
    player.open(
        {on_ring(1, 20), on_ring(2, 40), on_ring(9, 26), on_ring(10, 26)}); // both on the start cell of the first seat
    player.roll(6, 6);
    // Adds to the dice of the double six, which are still unplayed.
    player.roll(5, 2);
    Heard heard(player);
    _play(player, 0, 6);
    // Runs to the first frame in which one victim is gone. The other must be gone in that same
    // frame.
    while (player.figure(9).mesh_root.is_visible())
        player.tree.step(1.0 / 60);
    EXPECT_FALSE(player.figure(10).mesh_root.is_visible());
    player.wait();
    // The second impact is reported after the move, although both pawns vanish together.
    EXPECT_EQ(heard.take(), (Events{"impact 9", "moved 0", "impact 10"}));
    EXPECT_EQ(player.figure(0).position(), player.cell(0));
}

TEST(Captures, CanBeRepeatedAfterSomeWereMissed)
{
    Player player;
    player.open({on_ring(1, 20), on_ring(2, 40), on_ring(9, 26), on_ring(10, 26)});
    player.roll(6, 6);
    player.roll(5, 2);
    // The three plays follow each other without a frame, so the board has yet to show them.
    _play(player, 0, 6); // onto both pawns
    _play(player, 1, 5);
    _play(player, 2, 2);
    player.turns().request_roll();
    player.turns().apply_server_caught_up(0, 0); // the board skips all events after the first capture
    player.wait();
    player.tree.run_for(1);

    const Pawn hostage = player.pawn(10);
    ASSERT_EQ(hostage.state, PawnState::CAPTURED);
    // The same pawn as if it had never been caught. The two animations below are started by hand
    // and leave the rules alone, which still hold it captive.
    const Pawn free{10, hostage.player, PawnState::RING, 30};
    const Task<> escape = player.pawns().undo_move_visual({{hostage, free}}, 10);
    player.tree.run_for(1);
    const Task<> capture = player.pawns().capture_pawn_visual({hostage, free.state, free.progress, {}});
    player.tree.run_for(2);
    // Pawn 10 takes the second of two places. A captive forgotten or counted twice during the
    // catch-up would shift it.
    EXPECT_EQ(player.figure(10).position(), player.board().capture_position(0, 1, 2));
}

TEST(Captures, CanBeUndoneCompletely)
{
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    player.open({on_ring(0, 2), on_ring(1, 30), on_ring(2, 40), on_ring(9, 30)});
    player.roll(2, 4);
    // The second round plays the same 2 again, which works only if undoing gave back the die and
    // put both pawns where they were.
    for (int round = 0; round < 2; round++) {
        _play(player, 0, 2);
        player.wait();
        EXPECT_TRUE(_has_lock(player, 0));
        ASSERT_TRUE(player.turns().undo_last_move());
        player.wait();
        EXPECT_FALSE(_has_lock(player, 0));
        EXPECT_EQ(player.figure(0).position(), player.cell(2));
        // The victim is back on its own 30, which is cell 4 for the first seat.
        EXPECT_EQ(player.figure(9).position(), player.cell(4));
        EXPECT_TRUE(player.figure(9).mesh_root.is_visible());
    }
}

TEST(Shockwave, IsWeakerAndLaterFartherAway)
{
    const BoardTuning tuning;
    const struct {
        double cells, amplitude, delay;
    } cases[] = {{0, 1, 0}, {6, 0.875, 0.03}, {12, 0.75, 0.06}, {20, 0.75, 0.1}};
    // The strength falls by 0.125 per six cells and stops at 0.75, so 12 and 20 cells are equal.
    // The delay grows by 0.005 seconds per cell and is not capped in this range.
    for (const auto& [cells, amplitude, delay] : cases) {
        EXPECT_DOUBLE_EQ(PawnShockwave::amplitude_for(cells, tuning), amplitude);
        EXPECT_DOUBLE_EQ(PawnShockwave::delay_for(cells, tuning), delay);
    }
    for (int id = 0; id < 16; id++) {
        // Height and duration vary a little with the id, by at most 6% and 8%.
        EXPECT_NEAR(PawnShockwave::height_for(id, 1, tuning), 0.34, 0.34 * 0.06);
        EXPECT_NEAR(PawnShockwave::duration_for(id, tuning), 0.7, 0.7 * 0.08);
        // Pawns with neighbouring ids must not hop in unison. The remainder compares the last pawn
        // with the first.
        EXPECT_NE(PawnShockwave::duration_for(id, tuning), PawnShockwave::duration_for((id + 1) % 16, tuning));
    }
}

TEST(Shockwave, OtherPawnsHopAndReturn)
{
    Player player;
    player.open({on_ring(0, 2), on_ring(9, 26)});
    // The two pawns of the capture are left out, so 14 of 16 hop.
    EXPECT_EQ(player.pawns().play_impact_shockwave(player.cell(4), {0, 9}), 14);
    float highest = 0;
    // One second is enough: the longest hop takes about 0.76 seconds, and a delay for 20 cells
    // adds 0.1.
    for (int i = 0; i < 60; i++) {
        player.tree.step(1.0 / 60);
        // The hop moves only the pivot inside the figure, so the position of the figure itself
        // would not show it.
        highest = std::max(highest, player.figure(1).visual_pivot.position().y);
    }
    EXPECT_GT(highest, 0.2f);
    // The pivot must return exactly to the identity, or small errors would add up over many
    // captures.
    EXPECT_EQ(player.figure(1).visual_pivot.transform(), Mat4(1));
}
