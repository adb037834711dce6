/*
 * Opens a match from a prepared position, forces a roll, and then works a pawn with simulated
 * touch events. World positions are projected to the screen through the current camera, and each
 * event records where the finger is, so a slide starts where the last event ended. After the roll,
 * a scene shows either one tap, a carry over the landing cells, or two moves followed by a drag
 * back to the start.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/scenario_state.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "tools/gallery/table/board/open.h"

using enum PawnState;

namespace {

/// Plays the first seat's turn with simulated touches.
class ShownHand : public Node {
public:
    enum Show { MARKERS, CARRY, UNDO };
    explicit ShownHand(Show show) : _show(show) { }

private:
    void ready() override { _play(); }

    PawnController& _pawns() const { return *parent()->find<PawnController>("PawnController"); }
    PawnDragController& _drag() const { return _pawns().get_drag_controller(); }
    Vec2 _screen_of(Vec3 place) const { return service<WorldView>().camera()->project(place); }
    Vec2 _pawn(int id) const { return _screen_of(_pawns().get_pawn_body(id)->position() + UP * 0.08f); }
    /// Returns where the finger must be so that the carried pawn is over `place`: a centimetre below.
    Vec2 _grip(Vec3 place) const { return _screen_of(place) + Vec2(0, 63); }
    Vec3 _cell(int progress) const { return _pawns().board_manager->world_position_for_progress(0, progress); }

    void _touch(InputEvent::Kind kind, Vec2 place);
    Task<> _slide(Vec2 to, double length);
    Task<> _tap(Vec2 place);
    Task<> _roll(int a, int b);
    Task<> _play();
    Task<> _carry();
    Task<> _undo();

    Show _show;
    Vec2 _finger{0};
};

}

void ShownHand::_touch(InputEvent::Kind kind, Vec2 place)
{
    _finger = place;
    // The finger number is the same for each event, so press, moves and release belong to one
    // gesture.
    tree().input().push({.kind = kind, .position = place, .finger = 0, .button = PointerButton::LEFT});
}

Task<> ShownHand::_slide(Vec2 to, double length)
{
    co_await tween(this)
        .track<Vec2>([this] { return _finger; }, [this](Vec2 at) { _touch(InputEvent::Kind::MOVE, at); }, to)
        .over(length)
        .curve(SINE_IN_OUT);
}

Task<> ShownHand::_tap(Vec2 place)
{
    _touch(InputEvent::Kind::PRESS, place);
    co_await seconds(0.08);
    _touch(InputEvent::Kind::RELEASE, place);
}

Task<> ShownHand::_roll(int a, int b)
{
    parent()->find<DiceSystem>("DiceSystem")->set_forced_pair(a, b);
    service<TurnManager>().request_roll();
    // Waits a frame before the first check, so the request can take effect and the loop does not
    // end too early.
    co_await next_frame();
    while (service<TurnManager>().is_presenting())
        co_await next_frame();
}

Task<> ShownHand::_play()
{
    co_await frames(2);
    static_cast<MatchScene*>(parent())->intro().skip();
    co_await seconds(0.3);
    // Pawn 0 stands on 20, so 3 and 5 give it the landings 23, 25 and 28 (20 + 3 + 5) that the
    // shows rely on.
    co_await _roll(3, 5);
    co_await seconds(0.3);
    if (_show == MARKERS)
        co_return co_await _tap(_pawn(0));
    co_await (_show == CARRY ? _carry() : _undo());
}

/// Carries the pawn over each landing cell, then drops it on the last one, where another pawn stands.
Task<> ShownHand::_carry()
{
    _touch(InputEvent::Kind::PRESS, _pawn(0));
    co_await seconds(0.1);
    for (const int progress : {23, 25, 28}) {
        co_await _slide(_grip(_cell(progress)), 0.5);
        co_await seconds(0.4);
    }
    // _finger is where the last slide ended, so the pawn is dropped at 28.
    _touch(InputEvent::Kind::RELEASE, _finger);
}

Task<> ShownHand::_undo()
{
    co_await _tap(_pawn(0));
    co_await seconds(0.5);
    co_await _tap(_screen_of(_cell(23)));
    co_await seconds(0.9);
    // The pawn's place on the screen is worked out again, since it should now stand on 23; the 5
    // then takes it to 28.
    co_await _tap(_pawn(0));
    co_await seconds(0.4);
    co_await _tap(_screen_of(_cell(28)));
    co_await seconds(1.5);
    // A drag this time, to 20, where the pawn stood before both moves.
    _touch(InputEvent::Kind::PRESS, _pawn(0));
    co_await seconds(0.1);
    co_await _slide(_grip(_cell(20)), 0.8);
    co_await seconds(0.4);
    _touch(InputEvent::Kind::RELEASE, _finger);
}

static std::unique_ptr<Node> _build(ShownHand::Show show)
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    setup.rules = MatchRules::tamo();
    // Set on each build, so the other two shows turn it off again after UNDO has turned it on.
    service<SettingsManager>().validate_moves_enabled = show == ShownHand::UNDO;
    // Left with the service before the match is created, so the match can start from these pawns.
    service<ScenarioState>().set_pending(
        {{0, -1, RING, 20}, {1, -1, RING, 25}, {2, -1, RING, 44}, {8, -1, RING, 2}, {12, -1, RING, 35}}, 0);
    auto match = std::make_unique<MatchScene>();
    match->add<ShownHand>(show);
    return match;
}

void add_hand_gallery()
{
    scenes::add("scenes/test/hand_markers", [] { return _build(ShownHand::MARKERS); });
    scenes::add("scenes/test/hand_carry", [] { return _build(ShownHand::CARRY); });
    scenes::add("scenes/test/hand_undo", [] { return _build(ShownHand::UNDO); });
}
