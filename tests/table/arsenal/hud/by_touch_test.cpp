/*
 * Plays whole arsenal matches through simulated touches, offline in several window sizes and
 * online against a back end. The loop in play() lets do_something() make at most one move, then
 * steps the tree, until the game is over or nothing has happened for too long. Random choices vary
 * how items are used, and the tests compare the attempts with the activations that the match
 * reports.
 */
#include "engine/base/random.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/open.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "server/matches/matches.h"
#include "tests/table/arsenal/hud/table.h"

using enum PawnState;

namespace {

/// Plays a whole match with simulated touches, and uses the items that it finds: by dragging, or by tapping the card,
/// the target and the button.
struct BagByTouch : BagTable {
    // Returns true so that callers can tap and report a move in one statement.
    bool tap_at(const Control& control)
    {
        tap(control.center());
        return true;
    }
    bool answer()
    {
        if (items->portal_panel().is_shown())
            return tap_at(*items->portal_panel().find<Button>(chance.between(0, 1) ? "YesButton" : "NoButton"));
        if (!items->choice_panel().is_shown())
            return false;
        // Refuses half of the time and otherwise takes one of the two cards, a quarter each. The
        // cast gives both branches the common type Control.
        return tap_at(chance.between(0, 1) ? static_cast<Control&>(card(chance.between(0, 1)))
                                           : *items->choice_panel().find<Button>("RefuseButton"));
    }
    /// Returns true if it tried to use an item.
    bool use_item()
    {
        // Looks at one random slot. If that card isn't ready the method gives up, even if the
        // other is, and do_something() goes on to the next kind of move.
        const int slot = chance.between(0, 1);
        if (card(slot).state() != ItemCard::READY)
            return false;
        const bool drags = chance.between(0, 1);
        const auto targets = turns().freestyle_targets(slot);
        // Counts the attempt before its outcome is known; play() counts the successes from events.
        tries++;
        if (targets.empty()) {
            // An item without targets is used by dropping it on the dice tray. While dragging, the
            // point aimed at lies away from the finger, so the finger goes to the place plus
            // TOUCH_LIFT.
            drag(card(slot).center(), hud->dice_tray_global_rect().center() + TOUCH_LIFT);
            return true;
        }
        if (drags)
            drag(card(slot).center(), card(slot).center() - Vec2(0, 60), false);
        else {
            tap_at(card(slot));
            tap_at(*items->sheet().find<Button>("ActivateButton"));
        }
        const int target = targets[std::size_t(chance.between(0, int(targets.size()) - 1))];
        // Asked for only now, after the drag or the button has started the targeting.
        const Vec2 place = items->overlay().target_center(target);
        if (drags) {
            tree.input().push(
                {.kind = InputEvent::Kind::MOVE, .position = place + TOUCH_LIFT, .finger = 0, .is_held = true});
            release(place + TOUCH_LIFT);
        } else
            tap(place);
        // A portal needs a second cell. Cells with an extent above 0 can be targeted, and they are
        // tapped in turn until one snaps.
        if (items->targeting().portal_first_cell() >= 0)
            for (int cell = 0; cell < BoardConfig::RING_SIZE && items->overlay().snapped() < 0; cell++)
                if (items->overlay().target_extent(cell) > 0)
                    tap(items->overlay().target_center(cell));
        // A snapped target still waits for the button to confirm it.
        if (items->overlay().snapped() >= 0)
            tap_at(*items->hint().find<Button>("TapConfirm"));
        // Clears what a failed attempt left behind, so that the next move doesn't start in the
        // middle of targeting.
        items->targeting().cancel_targeting();
        return true;
    }
    bool do_something()
    {
        // The order of the checks matters: open panels are answered first, then items get their
        // chance before the roll, and passing comes before choosing a pawn or a die.
        if (turns().is_presenting())
            return false;
        if (answer() || use_item())
            return true;
        if (turns().can_local_player_roll()) {
            tap(match->camera().board_rect_at_rest().center());
            return true;
        }
        if (items->pass_button().is_shown())
            return tap_at(items->pass_button());
        if (!turns().can_local_player_select())
            return false;
        // Once a pawn is active, the first enabled die is tapped. Without one, the loops below
        // look for a pawn of the active player that some die can move, and activate it by a direct
        // call instead of a touch.
        for (DieButton* die : hud->all<DieButton>())
            if (turns().get_active_pawn_id() >= 0 && !die->is_disabled())
                return tap_at(*die);
        for (const Pawn& pawn : match->board_manager().all_pawns)
            for (const Die& die : turns().dice_pool())
                if (pawn.player == turns().active_player() && turns().why_refused(pawn.id, die.id).reason.empty())
                    return turns().set_active_pawn(pawn.id);
        return false;
    }

    /// Returns false if the match got stuck.
    bool play()
    {
        bool is_over = false;
        tries = used = 0;
        service<GameEvents>().game_over.connect(items, [&] { is_over = true; });
        service<GameEvents>().freestyle_event.connect(items, [&](const Json& event) {
            // Counts only seats played on this device, since computer and remote players activate
            // items too.
            used += text_in(event, "type") == "item_activated" && setup->is_played_here(int32_in(event, "seat", -1));
        });
        // Each move or presentation resets the counter, so only about 600 * 0.05 = 30 simulated
        // seconds without either count as stuck.
        for (int idle = 0; !is_over && idle < 600; idle++) {
            if (do_something() || turns().is_presenting())
                idle = 0;
            tree.step(0.05);
        }
        return is_over;
    }

    // The fixed seed makes the choices repeatable, while successive matches in a test draw
    // different numbers from it.
    Random chance{5};
    int tries = 0, used = 0;
};

}

TEST_F(BagByTouch, AWholeMatchCanBePlayed)
{
    int used_in_all = 0;
    for (const Vec2 window : {Vec2{390, 844}, {360, 640}, {844, 390}, {1024, 768}})
        for (const int people : {1, 4}) {
            seat(people);
            if (people == 1) {
                setup->mode = GameSetup::VS_COMPUTER;
                setup->player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
            }
            setup->player_count = 4;
            hold(window);
            std::vector<Pawn> pawns;
            // Starts near the end to keep matches short: two pawns of each seat have finished, and
            // the others stand at 3 + 8 = 11 and 3 + 12 = 15. Seat 2, slot 3 gets id 11.
            for (int seat = 0; seat < 4; seat++)
                for (int slot = 0; slot < 4; slot++)
                    pawns.push_back({4 * seat + slot, -1, slot < 2 ? FINI : RING, slot < 2 ? 56 : 3 + 4 * slot});
            begin(pawns);
            EXPECT_TRUE(play()) << people << " people, " << window.x << " wide, state " << name_of(turns().state());
            // At least about three quarters of the attempts must succeed; with 10 tries, 30 / 4
            // rounds down to 7. A match with 0 tries passes, which is why the sum is checked at
            // the end.
            EXPECT_GE(used, 3 * tries / 4) << "of " << tries;
            used_in_all += used;
        }
    EXPECT_GT(used_in_all, 0);
}

/// Plays against computer players of the back end, which doesn't reveal their mines.
TEST_F(BagByTouch, AWholeOnlineMatchCanBePlayed)
{
    auto& network = tree.start_service<InsideNetwork>(ServerSettings{.calls = {1e9, 1e9}, .frames = {1e9, 1e9}});
    // The network and the home server have to be in place before open_online() and the manager use
    // them.
    tree.provide_service<Network>(network);
    tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
    tree.start_service<NavStack>().simulated = true;
    open_online(tree);
    auto& manager = service<NetworkManager>();
    // Steps the tree for at most 400 * 0.05 = 20 simulated seconds, because a task advances only
    // while the tree runs. A task can stop without being done, hence the check.
    const auto done = [&](const auto& task) {
        for (int i = 0; task.is_running() && i < 400; i++)
            tree.step(0.05);
        EXPECT_TRUE(task.is_done());
    };
    done(manager.ensure_online_ready_async());
    // The room is opened on the back end itself; the player then joins by code like any guest and
    // starts without waiting for others.
    const auto room = network.back_end().part<Matches>().open_room(
        {.kind = OnlineMatch::Kind::PRIVATE, .size = 4, .play = {.variant = "arsenal"}});
    done(manager.join_match_by_code_async(room.code));
    manager.send_start_now();
    for (int i = 0; i < 400 && manager.last_match_start().empty(); i++)
        tree.step(0.05);
    ASSERT_FALSE(manager.last_match_start().empty());
    MatchEntry::enter_started_match();
    open();
    // play() and its helpers work through items, so it must point to this match's interface first.
    items = match->interface_layer().find<ArsenalHud>("ArsenalHud");
    ASSERT_TRUE(items);
    EXPECT_TRUE(play()) << name_of(turns().state()) << " seat " << turns().active_player();
    // Half of the attempts are enough here, against three quarters offline. The next line rules
    // out a match with no attempts, where 0 >= 0 would pass.
    EXPECT_GE(2 * used, tries);
    EXPECT_GT(used, 0);
}
