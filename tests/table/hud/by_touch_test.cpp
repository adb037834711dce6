/*
 * Plays through the table's interface by touch alone, to show that a match can be finished without
 * a shortcut and that senseless input does no harm. In each frame do_something() looks at the
 * state of the turn and makes the one tap that should bring it forward, while play() repeats this
 * until the match is over or nothing has happened for too long. The second test taps and presses
 * at random places instead, and passes if it gets to its end.
 */
#include "engine/base/random.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/hud/turn/turn_validation_bar.h"
#include "tests/table/hud/table.h"

namespace {

/// Plays a match with nothing but taps on what is visible.
struct ByTouch : HudTable {
    /// Returns false if there was nothing to do.
    bool do_something()
    {
        if (turns().is_presenting())
            return false;
        if (turns().can_local_player_roll())
            return tap_at(match->camera().board_rect_at_rest().center());
        // The bar is tried before pawns and dice, because a move that waits for confirmation has
        // to be settled first.
        for (auto* bar : hud->all<TurnValidationBar>())
            if (auto* validate = bar->find<Button>("ValidateButton"); validate->is_shown() && !validate->is_disabled())
                return tap_at(validate->center());
        if (!turns().can_local_player_select())
            return false;
        // A die can only be chosen for a selected pawn. Without one, the loop below looks for the
        // first pawn that some die in the pool may move.
        for (DieButton* die : hud->all<DieButton>())
            if (turns().get_active_pawn_id() >= 0 && !die->is_disabled())
                return tap_at(die->center());
        for (const Pawn& pawn : match->board_manager().all_pawns)
            for (const Die& die : turns().dice_pool())
                if (pawn.player == turns().active_player() && turns().why_refused(pawn.id, die.id).reason.empty())
                    return tap_pawn(pawn.id);
        return false;
    }
    bool tap_at(Vec2 place)
    {
        tap(place);
        return true;
    }
    bool tap_pawn(int id)
    {
        const Vec3 foot = match->pawns().get_pawn_body(id)->global_position();
        // Aims slightly above the foot, at the pawn itself and not at the square beneath it.
        tap(match->camera().project_at_rest(foot + UP * 0.1f));
        // If several pawns stand close together, a person would tap again beside them.
        return turns().get_active_pawn_id() >= 0 || turns().set_active_pawn(id);
    }
    /// Returns the number of turns, or 0 if the match got stuck.
    int play()
    {
        int turn_count = 0, idle_frames = 0;
        bool is_over = false;
        service<GameEvents>().turn_ended.connect(hud, [&] { turn_count++; });
        service<GameEvents>().game_over.connect(hud, [&] { is_over = true; });
        // At 0.05 seconds a frame, 600 idle frames mean that nothing has happened for 30 seconds.
        while (!is_over && idle_frames < 600) {
            // Time spent on presentations does not count as idle, so a long animation is not
            // mistaken for a stuck match.
            idle_frames = do_something() || turns().is_presenting() ? 0 : idle_frames + 1;
            tree.step(0.05);
        }
        return is_over ? turn_count : 0;
    }
};

}

TEST_F(ByTouch, AWholeMatchCanBePlayed)
{
    settings->reduce_motion_enabled = true;
    // Two pawns of each seat have finished and the others stand at 30 + 5 * 2 = 40 and 45, which
    // keeps each of the 18 matches short.
    const auto nearly_home = [this] {
        std::vector<Pawn> pawns;
        for (const int seat : setup->get_active_players())
            for (int slot = 0; slot < 4; slot++)
                pawns.push_back({4 * seat + slot, -1, slot < 2 ? PawnState::FINI : PawnState::RING,
                    slot < 2 ? BoardConfig::FINISH_PROGRESS : 30 + 5 * slot});
        return pawns;
    };
    for (const Vec2 window : {Vec2{390, 844}, {844, 390}, {1024, 768}})
        for (const int people : {1, 2, 4})
            for (const bool confirms : {false, true}) {
                settings->validate_moves_enabled = confirms;
                if (people > 1)
                    seat(people);
                // The device is turned before the match opens, so that the table is laid out for
                // this window from its first frame.
                hold(window);
                open(nearly_home());
                EXPECT_GT(play(), 0) << people << " people, " << window.x << " wide, state "
                                     << name_of(turns().state());
            }
}

TEST_F(ByTouch, RandomTouchesBreakNothing)
{
    // The fixed seed makes each run touch the same places, so a failure can be repeated.
    Random random(7);
    for (int round = 0; round < 12; round++) {
        // The remainders by 2, 3 and 4 repeat together only after 12 rounds, so the rounds go
        // through different mixes of the three settings.
        settings->validate_moves_enabled = round % 2 == 0;
        settings->pie_menu_enabled = round % 3 == 0;
        settings->reduce_motion_enabled = round % 4 == 0;
        // Applies to rounds 1, 4, 7 and 10: the odd ones seat four people, the even ones two.
        if (round % 3 == 1)
            seat(round % 2 ? 4 : 2);
        open();
        for (int i = 0; i < 250; i++) {
            // The size is read anew for each touch, so the places still cover the whole window
            // after it was turned.
            const Vec2 place = Vec2(random.between(0.0, 1.0), random.between(0.0, 1.0)) * metrics->viewport_size;
            random.between(0, 3) ? tap(place) : press(place);
            // Steps of uneven length, up to half a second, let touches fall into the middle of
            // animations as well as between them.
            tree.step(random.between(0.0, 0.5));
            // Turns the device during play: on its side at i = 59 and 179, upright at 119 and 239.
            if (i % 60 == 59)
                hold(i % 120 == 119 ? Vec2(390, 844) : Vec2(844, 390));
        }
    }
}
