/*
 * Stages a match and drives it from a script to show the capture close-up. The script hooks its
 * own gesture into the pawn controller, forces a roll and waits until it has been shown, then
 * moves two pawns to their landings, three seconds apart. When a capture reaches the hook, it
 * announces the start of the close-up, plays the gesture and lets the end be announced a little
 * later.
 */
#include "engine/scene/scenes.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/gestures/pawn_emote_moves.h"
#include "game/table/board/intro/match_intro_director.h"
#include "tools/gallery/table/board/open.h"
#include "tools/gallery/table/board/stage.h"

using enum PawnState;

namespace {

/// Plays two captures: one moves away from the player, the other towards the player. In both, the camera shows a
/// close-up of the captor's gesture.
class ShownCloseUp : public Node {
private:
    void ready() override { _play(); }
    Task<> _play();
    Task<> _show_off(ShownPawn captor, CaptureInfo capture);
    Task<> _end_close_up();

    MatchScene& _match() const { return static_cast<MatchScene&>(*parent()); }
};

}

Task<> ShownCloseUp::_show_off(ShownPawn captor, CaptureInfo capture)
{
    auto& events = service<GameEvents>();
    // Progress is counted for each seat separately, so the captured pawn's seat is needed to find
    // where it stood.
    const Vec3 place =
        _match().board_manager().world_position_for_progress(capture.captured_pawn.player, capture.old_progress);
    const Vec3 direction = _match().board_manager().facing_direction_for_progress(captor);
    events.capture_cinematic_started.emit(place, direction);
    const Tween teasing = PawnEmoteMoves::build(
        _match().pawns().get_pawn_body(captor.id)->visual_pivot, "tease", {.toward = direction, .room = 0.25f});
    co_await teasing;
    // Not awaited: the gesture counts as done at once, while the end of the close-up follows 0.45
    // seconds later.
    _end_close_up();
}

Task<> ShownCloseUp::_end_close_up()
{
    co_await seconds(0.45);
    service<GameEvents>().capture_cinematic_ended.emit();
}

Task<> ShownCloseUp::_play()
{
    auto& turns = service<TurnManager>();
    co_await frames(2);
    _match().intro().skip();
    _match().pawns().capture_emote_hook = [this](const ShownPawn& captor, const CaptureInfo& capture, double) {
        return _show_off(captor, capture);
    };
    co_await seconds(0.3);
    _match().dice().set_forced_pair(5, 3);
    turns.request_roll();
    // Gives the roll time to begin, so that is_presenting() is not asked too early and the loop
    // skipped.
    co_await seconds(0.1);
    while (turns.is_presenting())
        co_await next_frame();
    // Pawn 0 uses the first die, 2 + 5 = 7; below, pawn 1 uses the other, 30 + 3 = 33.
    turns.play_pawn_to_landing(0, RING, 7);
    co_await seconds(3);
    turns.play_pawn_to_landing(1, RING, 33);
}

static std::unique_ptr<Node> _build(bool is_from_above, bool reduces_motion)
{
    auto match =
        staged_match({{0, -1, RING, 2}, {1, -1, RING, 30}, {9, -1, RING, 33}, {5, -1, RING, 20}, {14, -1, RING, 22}},
            is_from_above, reduces_motion);
    match->add<ShownCloseUp>();
    return match;
}

void add_close_up_gallery()
{
    scenes::add("scenes/test/close_up", [] { return _build(false, false); });
    scenes::add("scenes/test/close_up_top", [] { return _build(true, false); });
    scenes::add("scenes/test/close_up_quiet", [] { return _build(false, true); });
}
