/*
 * Plays whole gestures through a simulated player and checks what the drag controller, the figures
 * and the turn make of them. A test opens a position, rolls the dice and then sends presses, moves
 * and releases at screen points computed from pawns and cells. Time passes only when the test lets
 * it, so a check right after an event sees the state before the animations, and one after run_for
 * sees the result. Later tests replace the source of moves or let a server decide, so that the
 * carried copy has to wait for an answer.
 */
#include "game/interface/settings/settings_manager.h"
#include "tests/table/board/hand/player.h"

using Kind = Player::Kind;
using Drag = PawnDragController;

// Sorted, so that the tests don't depend on the order in which landings are offered.
static std::vector<int> _progress_of(const DragDestinations& landings)
{
    std::vector<int> found;
    for (const DragDestination& landing : landings)
        found.push_back(landing.new_progress);
    std::ranges::sort(found);
    return found;
}

TEST(Drag, SelectsMovesAndPlaysInOneGesture)
{
    // The gesture is the same on both screens, but only the phone vibrates.
    for (const Vec2 screen : {PHONE, DESKTOP}) {
        Player player(screen);
        player.open({on_ring(0, 10), on_ring(1, 30)});
        player.roll(2, 3);
        EXPECT_TRUE(player.drag().get_destinations().empty());
        PawnFigure& figure = *player.pawns().get_pawn_body(0);
        auto& mesh = static_cast<MeshInstance&>(*figure.mesh_node);

        player.touch(Kind::PRESS, player.screen_of(0));
        // The pawn may move a little before a press becomes a drag: 19.9 is still a press, 21 is a
        // drag.
        player.touch(Kind::MOVE, player.screen_of(0) + Vec2(19.9f, 0));
        EXPECT_EQ(player.drag().get_gesture(), Drag::PAWN_PRESS);
        player.touch(Kind::MOVE, player.screen_of(0) + Vec2(21, 0));
        ASSERT_EQ(player.drag().get_gesture(), Drag::DRAGGING) << "the drag must start in the same frame";
        EXPECT_FLOAT_EQ(mesh.tint().a, CarriedPawn::ORIGIN_GHOST_OPACITY);
        // From 10, the dice lead to 10 + 2 = 12, 10 + 3 = 13 and, together, 15.
        EXPECT_EQ(_progress_of(player.drag().get_destinations()), (std::vector{12, 13, 15}));

        // The target changes three times, which gives the three ticks expected below. The pause
        // lets the copy settle, as its position is compared to within 0.001.
        for (const int progress : {12, 15, 12}) {
            player.touch(Kind::MOVE, player.grip_for(player.cell(progress)));
            player.tree.run_for(0.4);
        }
        EXPECT_EQ(player.drag().get_markers().get_hover_index(), player.drag().get_target_index());
        EXPECT_TRUE(player.drag().is_origin_ghosted(0));
        EXPECT_NEAR(player.drag().get_shadow()->tint().a, 0.4f, 0.01f);
        EXPECT_EQ(player.drag().destination_index_at_point(player.cell(12)), player.drag().get_target_index());
        // Only the copy hovers over the target. The pawn's own mesh stays behind as a ghost until
        // the drop.
        const Vec3 copy = player.drag().get_carried_proxy()->position();
        EXPECT_LT(glm::distance(copy, player.cell(12) + UP * CarriedPawn::LIFT_HEIGHT), 0.001f);
        EXPECT_EQ(player.device.vibrations.size(), screen == PHONE ? player.drag().get_haptic_ticks() : 0);
        EXPECT_GE(player.drag().get_haptic_ticks(), screen == PHONE ? 3 : 0);

        // The progress changes at once, while the figure takes over from the copy in the air and
        // needs 0.15 seconds to land.
        player.touch(Kind::RELEASE, player.grip_for(player.cell(12)));
        EXPECT_EQ(player.pawn(0).progress, 12);
        EXPECT_FALSE(player.drag().get_carried_proxy()) << "the pawn itself falls from there";
        EXPECT_GT(figure.position().y, 0.05f);
        EXPECT_FLOAT_EQ(mesh.tint().a, 1);
        player.tree.run_for(0.15);
        EXPECT_LT(glm::distance(figure.position(), player.cell(12)), 0.001f);
        EXPECT_FLOAT_EQ(figure.size(), 1);
    }
}

TEST(Drag, NeedsNoFramesWhileThePlayerThinks)
{
    Player player;
    player.open({on_ring(0, 10), on_ring(1, 30)});
    player.roll(2, 3);
    player.tap(player.screen_of(0));
    player.pull(player.screen_of(0), player.grip_for(player.cell(12)));
    // A second finger ends the drag but leaves the pawn selected, so its three markers remain.
    // They must not keep the tree busy after the 20 seconds.
    player.touch(Kind::PRESS, {0, 0}, 1);
    player.tree.run_for(20);
    EXPECT_EQ(player.drag().get_markers().get_marker_count(), 3);
    EXPECT_GT(player.tree.idle_time(), 1);
}

TEST(Drag, IsCancelledByInterruptions)
{
    // Each case ends the drag in its own way. The checks in the loop are the same for all of them.
    const std::pair<const char*, std::function<void(Player&)>> cases[] = {
        {"a second finger", [](Player& player) { player.touch(Kind::PRESS, {50, 50}, 1); }},
        {"a telephone call",
            [](Player& player) {
                // The release is over cell 12, which is a landing. Without the flag it would play
                // the move.
                InputEvent event = player.event(Kind::RELEASE, player.grip_for(player.cell(12)));
                event.is_cancelled = true;
                player.tree.input().push(event);
                player.tree.step(0.01);
            }},
        {"a drop far from all landings",
            [](Player& player) { player.touch(Kind::RELEASE, player.grip_for({0.3f, 0, 0.3f})); }},
    };
    for (const auto& [name, happens] : cases) {
        SCOPED_TRACE(name);
        Player player;
        player.open({on_ring(0, 10), on_ring(1, 30)});
        player.roll(2, 3);
        player.pull(player.screen_of(0), player.grip_for(player.cell(12)));
        // The first finger goes on moving after the interruption. This must neither turn the
        // camera nor pick the pawn up again.
        const Vec3 eye = player.view.camera()->global_position();
        happens(player);
        player.touch(Kind::MOVE, player.grip_for(player.cell(13)));
        EXPECT_EQ(player.view.camera()->global_position(), eye);
        // Cell 13 is a landing too, so a drag that was still alive would play it here.
        player.touch(Kind::RELEASE, player.grip_for(player.cell(13)));
        EXPECT_EQ(player.drag().get_gesture(), Drag::NONE);
        // The copy first flies back to its pawn, and the pawn becomes opaque when it is gone.
        ASSERT_TRUE(player.drag().get_carried_proxy());
        player.tree.run_for(0.25);
        EXPECT_FALSE(player.drag().get_carried_proxy());
        EXPECT_EQ(player.pawn(0).progress, 10);
        EXPECT_FLOAT_EQ(static_cast<MeshInstance&>(*player.figure(0).mesh_node).tint().a, 1);
        EXPECT_EQ(player.turns().get_active_pawn_id(), 0) << "the pawn stays selected";

        // The controller must be ready for a new drag after each interruption.
        player.pull(player.screen_of(0), player.grip_for(player.cell(12)));
        player.touch(Kind::RELEASE, player.grip_for(player.cell(12)));
        EXPECT_EQ(player.pawn(0).progress, 12);
    }
}

TEST(Drag, CanUndoTheMovesOfAPawn)
{
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    player.open({on_ring(1, 30), on_ring(4, 46)});
    // The 6 brings the pawn to its start cell at progress 0, and the 2 takes it on to 2.
    player.roll(6, 2);
    // The pawn leaves the yard, then moves on.
    player.turns().play_pawn_to_landing(0, PawnState::RING, 0);
    player.wait();
    player.turns().play_pawn_to_landing(0, PawnState::RING, 2);
    player.wait();
    ASSERT_EQ(player.pawn(0).progress, 2);
    EXPECT_TRUE(player.drag().get_destinations().empty());

    // No dice are left, so the landings offered now are the earlier places of the pawn. Dropping
    // it on one takes back the moves made since.
    player.pull(player.screen_of(0), player.grip_for(player.cell(0)));
    EXPECT_EQ(_progress_of(player.drag().get_destinations()), (std::vector{-1, 0}))
        << "the pawn's yard and its start cell";
    // The yard has no progress on the ring, so it is given as -1.
    const Vec3 yard = player.board().cell_world_position({0, 0, PawnState::MAISON, -1});
    player.touch(Kind::MOVE, player.grip_for(yard));
    player.tree.run_for(0.3);
    player.touch(Kind::RELEASE, player.grip_for(yard));
    player.wait();
    EXPECT_EQ(player.pawn(0).state, PawnState::MAISON);
    // The drop in the yard undoes both moves, so both dice are back.
    EXPECT_EQ(player.turns().dice_pool().size(), 2);
    EXPECT_LT(glm::distance(player.figure(0).position(), yard), 0.001f);
}

TEST(Drag, TappingALockedPawnIsRejectedUnlessAnotherCanJoinIt)
{
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    // Pawn 0 captures and is locked. Another pawn can join it.
    player.open({on_ring(0, 10), on_ring(1, 12), on_ring(2, 30), on_ring(4, 0)});
    player.roll(3, 1);
    // Seat 1 starts 13 cells after seat 0, so pawn 4 at its progress 0 stands on 10 + 3 = 13 and
    // is captured.
    player.turns().play_pawn_to_landing(0, PawnState::RING, 13);
    player.wait();
    int refused = 0;
    player.pawns().pawn_click_rejected.connect([&](int pawn) { refused += pawn == 0; });
    // No pawn is selected, so the tap can only mean pawn 0 itself, which is locked.
    player.tap(player.screen_of(0));
    EXPECT_EQ(refused, 1);
    // The remaining 1 takes pawn 1 from 12 to 13, the cell of pawn 0. The same tap now means that
    // landing, so it plays a move and adds no refusal.
    player.turns().set_active_pawn(1);
    player.tree.run_for(0.1);
    player.tap(player.screen_of(0));
    EXPECT_EQ(refused, 1);
    EXPECT_EQ(player.pawn(1).progress, 13);
}

TEST(Drag, APawnCanBeTappedBehindAnotherOneOnItsCell)
{
    Player player;
    // Progress 7 of seat 1 is 7 + 13 = 20 for seat 0.
    player.open({on_ring(0, 20), on_ring(1, 30), on_ring(4, 7)}); // pawn 4 is on the cell of pawn 0
    player.roll(2, 3);
    player.tap(player.screen_of(4));
    EXPECT_EQ(player.turns().get_active_pawn_id(), 0);
}

TEST(Drag, TargetsCanBeTapped)
{
    Player player(DESKTOP);
    player.open({on_ring(0, 10), on_ring(1, 30), on_ring(4, 2)});
    player.roll(2, 5);
    player.tap(player.screen_of(0));
    player.tree.run_for(0.3);
    const Vec2 free_cell = player.screen_of(player.cell(12));
    player.touch(Kind::PRESS, free_cell);
    // The finger returns to where it started before the release, so the farthest distance counts
    // and not the last one.
    player.touch(Kind::MOVE, free_cell + Vec2(0, 21));
    player.touch(Kind::RELEASE, free_cell);
    EXPECT_EQ(player.pawn(0).progress, 10) << "the finger moved too far for a tap";
    // The victim is on progress 15 of seat 0. Its head covers the cell behind it.
    player.tap(player.screen_of(4));
    EXPECT_EQ(player.pawn(0).progress, 15);
    EXPECT_EQ(player.pawn(4).state, PawnState::CAPTURED);
}

TEST(Drag, TappingTheMarkerOfAnotherPawnJoinsIt)
{
    for (const Vec2 screen : {PHONE, DESKTOP})
        for (const float side : {-1.f, 1.f}) {
            // Both distances are more than half a cell, so the tap is nearer to the neighbouring
            // cell. It still counts, as two pawns would form a barrier on cell 4.
            const float cells = screen == PHONE ? 0.95f : 0.62f; // a thumb may miss the cell by more than a mouse
            Player player(screen);
            player.open({on_ring(0, 2), on_ring(1, 4), on_ring(2, 30)});
            player.roll(2, 5);
            player.tap(player.screen_of(0));
            player.tree.run_for(0.3);
            // Pawn 1 stands on a landing of pawn 0, since 2 + 2 = 4. A tap on its figure selects
            // it instead of playing there.
            player.tap(player.screen_of(1));
            EXPECT_EQ(player.turns().get_active_pawn_id(), 1) << "touching a pawn selects it";
            // Pawn 1 is active now, so pawn 0 must be selected again before its landings are
            // offered.
            player.tap(player.screen_of(0));
            player.tree.run_for(0.3);
            player.tap(player.screen_of(player.cell(4) + Vec3(side * cells * LudoBoardLayout::CELL_PITCH, 0, 0)));
            EXPECT_EQ(player.pawn(0).progress, 4);
        }
}

TEST(Drag, TargetsBehindPawnsCanBeTapped)
{
    for (const Vec2 screen : {PHONE, DESKTOP}) {
        Player player(screen);
        player.open({on_ring(0, 19), on_ring(1, 30)});
        player.roll(1, 3);
        player.tap(player.screen_of(0));
        player.tree.run_for(0.3);
        // Seen from the camera, the head of pawn 0 on 19 covers cell 20. The assertion makes sure
        // that this is so, as the test would prove nothing otherwise.
        const Vec2 behind = player.screen_of(player.cell(20));
        ASSERT_EQ(player.pawns().raycast_pawn_at(behind), 0);
        // A tap on the selected pawn itself must not play the landing behind it.
        player.tap(player.screen_of(0));
        EXPECT_EQ(player.pawn(0).progress, 19);

        player.pull(behind, player.grip_for(player.cell(22)));
        EXPECT_EQ(player.drag().get_gesture(), Drag::DRAGGING) << "the pawn can be dragged by its head";
        // A press of another button ends the drag, so the release of the first pointer plays
        // nothing and cell 20 is still a landing afterwards.
        player.touch(Kind::PRESS, {0, 0}, 1, PointerButton::RIGHT);
        player.touch(Kind::RELEASE, {0, 0}, 1, PointerButton::RIGHT);
        player.touch(Kind::RELEASE, behind);
        player.tree.run_for(0.5);
        player.tap(player.screen_of(player.cell(20)));
        EXPECT_EQ(player.pawn(0).progress, 20);
    }

    // Another pawn stands in front of it, also on a landing.
    Player player;
    // The landings are 16 + 3 = 19, where pawn 1 stands, and 16 + 4 = 20 behind it. The tap hits
    // the figure of pawn 1 but must play 20.
    player.open({on_ring(0, 16), on_ring(1, 19)});
    player.roll(3, 4);
    player.tap(player.screen_of(0));
    player.tree.run_for(0.3);
    const Vec2 behind = player.screen_of(player.cell(20));
    ASSERT_EQ(player.pawns().raycast_pawn_at(behind), 1);
    player.tap(behind);
    EXPECT_EQ(player.pawn(0).progress, 20);
}

namespace {

/// Decides later, like a server.
struct SlowSource : Object, DragSource {
    int active = 0;
    // The answer that drag_play gives. A refusal keeps pawn 0 active, so that it can be dragged
    // again.
    bool accepts = true;
    std::vector<int> played;

    int drag_active_pawn_id() const override { return active; }
    std::vector<DragOffer> drag_destinations(int) const override
    {
        // 14 can't be reached from 10 with the rolled 2 and 3, so a drop there shows that the
        // landings come from this source and not from the turn.
        return {{PawnState::RING, 12, {2}}, {PawnState::RING, 14, {4}}};
    }
    bool drag_play(int, const DragOffer& landing) override
    {
        // Refused moves are recorded too, which is why 14 is expected twice in the end.
        played.push_back(landing.new_progress);
        active = accepts ? -1 : 0;
        return accepts;
    }
    bool drag_shows_markers() const override { return false; }
};

}

TEST(Drag, WorksWithAnotherSourceOfMoves)
{
    Player player;
    player.open({on_ring(0, 10), on_ring(1, 30)});
    player.roll(2, 3);
    SlowSource source;
    player.drag().set_source(source);
    player.turns().set_active_pawn(0);
    // Drops the pawn on 14 and gives the copy 0.3 seconds to come to rest or to return.
    const auto drop = [&] {
        player.pull(player.screen_of(0), player.grip_for(player.cell(14)));
        player.touch(Kind::RELEASE, player.grip_for(player.cell(14)));
        player.tree.run_for(0.3);
    };
    source.accepts = false;
    drop();
    EXPECT_FALSE(player.drag().get_carried_proxy()) << "the move was refused, so the pawn returns immediately";
    EXPECT_EQ(player.drag().get_markers().get_marker_count(), 0);

    source.accepts = true;
    drop();
    EXPECT_EQ(source.played, (std::vector{14, 14}));
    // The move was accepted but nobody has moved the pawn, so the copy stays until the handoff is
    // taken or aborted.
    EXPECT_TRUE(player.drag().has_handoff(0));
    ASSERT_TRUE(player.drag().get_carried_proxy()) << "the pawn waits on its landing";
    EXPECT_LT(glm::distance(player.drag().get_carried_proxy()->position(), player.cell(14)), 0.001f);
    player.drag().abort_handoff();
    player.tree.run_for(0.3);
    EXPECT_FALSE(player.drag().get_carried_proxy());
    // After the abort there must be nothing left to take, or a later move could start from a stale
    // copy.
    EXPECT_FALSE(player.drag().take_direct_handoff(0));
}

/// From now on, a server decides what happens.
static void _go_online(Player& player)
{
    // Both callers roll the dice before this, while the game is still local.
    player.turns().online = true;
    player.setup->mode = GameSetup::ONLINE;
    player.setup->local_seat = 0;
}

TEST(Drag, ShowsNoTargetsWhileTheServerDecides)
{
    Player player;
    player.open({on_ring(0, 10), on_ring(1, 30)});
    player.roll(2, 3);
    _go_online(player);
    player.tap(player.screen_of(0));
    EXPECT_EQ(player.drag().get_markers().get_marker_count(), 3);
    // The move now waits for the server, so the markers go away until there is a reply. The
    // refusal makes the pawn selectable again.
    player.tap(player.screen_of(player.cell(12)));
    EXPECT_EQ(player.drag().get_markers().get_marker_count(), 0);
    player.turns().apply_server_reject("illegal_move", MatchIntents::INTENT_SELECT);
    player.tap(player.screen_of(0));
    EXPECT_EQ(player.drag().get_markers().get_marker_count(), 3);
}

TEST(Drag, EndsIfTheMoveIsRefusedOrInterruptedByAQuestion)
{
    // A refusal and both questions must end the waiting, although none of them moves the pawn.
    const std::function<void(Player&)> ends[] = {
        [](Player& player) { player.turns().apply_server_reject("illegal_move", MatchIntents::INTENT_SELECT); },
        [](Player&) { service<GameEvents>().freestyle_choice_requested.emit(0, "mine", 12); },
        [](Player&) { service<GameEvents>().freestyle_portal_requested.emit(0, 0, 12, 20); },
    };
    for (const auto& end : ends) {
        Player player;
        player.open({on_ring(0, 10), on_ring(1, 30)});
        player.roll(2, 3);
        _go_online(player);
        player.pull(player.screen_of(0), player.grip_for(player.cell(12)));
        player.touch(Kind::RELEASE, player.grip_for(player.cell(12)));
        player.tree.run_for(0.5);
        ASSERT_TRUE(player.drag().get_carried_proxy()) << "the copy waits on its landing for the server's reply";

        end(player);
        player.tree.run_for(0.5);
        EXPECT_FALSE(player.drag().get_carried_proxy());
        EXPECT_FALSE(player.drag().is_origin_ghosted(0));
    }
}

TEST(Selection, HoldingAPawnShowsItsDice)
{
    Player player;
    auto& settings = player.tree.start_service<SettingsManager>();
    settings.pie_menu_enabled = true;
    player.open({on_ring(0, 10), on_ring(1, 30)});
    player.roll(2, 3);
    int requests = 0;
    service<GameEvents>().pawn_pie_requested.connect([&](int pawn, Vec2 place, bool is_held) {
        requests++;
        EXPECT_EQ(pawn, 0);
        EXPECT_TRUE(is_held);
        // The request names the place of the pawn's cell, not the place of the finger on its
        // figure.
        EXPECT_LT(glm::distance(place, player.screen_of(player.cell(10))), 1);
    });
    Vec2 place = player.screen_of(0);
    player.touch(Kind::PRESS, place);
    // The hold takes between 0.4 and 0.5 seconds.
    player.tree.run_for(0.4);
    EXPECT_EQ(requests, 0);
    player.tree.run_for(0.1);
    EXPECT_EQ(requests, 1);
    // The request used up this press, so moving on by 60 must not lead to another one.
    player.touch(Kind::MOVE, place + Vec2(60, 0));
    player.touch(Kind::RELEASE, place);
    player.tree.run_for(1);
    EXPECT_EQ(requests, 1) << "only once for each press";

    place = player.screen_of(0); // the board was rotated in between
    player.tap(place);
    EXPECT_EQ(requests, 2) << "immediately, as the pawn was already selected";
    player.turns().clear_active_pawn();
    player.tap(place);
    player.tree.run_for(1);
    EXPECT_EQ(requests, 2) << "a tap only selects the pawn";
    player.turns().clear_active_pawn();
    player.touch(Kind::PRESS, place);
    // Moving past the drag limit asks at once instead of waiting for the hold, and no pawn is
    // carried.
    player.touch(Kind::MOVE, place + Vec2(21, 0));
    EXPECT_EQ(requests, 3) << "the press became a drag";
    EXPECT_EQ(player.drag().get_gesture(), Drag::NONE);
}
