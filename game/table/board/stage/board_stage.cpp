/*
 * Keeps one board behind the menus listed here while the screens in front of it change. A scene
 * change leads to _follow_screen(), which builds, attaches or detaches the board. The world
 * belongs to the tree's root while it is shown and to _resting otherwise; _world points to it in
 * both cases. _advance() moves the camera, the shade and a hop by the time since the last step. It
 * runs in every frame while the camera glides, and afterwards when _next_picture fires, so that a
 * slowly turning board needs few pictures.
 */
#include "game/table/board/stage/board_stage.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/gpu/device.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/world/world_view.h"
#include "game/interface/navigation/scene_loader.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/camera/slow_motion.h"
#include "game/table/board/match_scene.h"

static constexpr double FIRST_HOP_SEC = 4;
static constexpr double SCREEN_FADE_IN_SEC = 0.24;

namespace {

struct StageScreen {
    std::string_view path;
    BoardStage::Pose pose;
    bool is_still = false; ///< nothing moves: players may wait here for minutes, and the phone must stay cool
};

}

/// Returns how the board is shown behind this screen, or null if it is not.
static const StageScreen* _as_stage_screen(const Node* screen)
{
    static constexpr StageScreen STAGE_SCREENS[] = {
        {"scenes/ui/main_menu", StageView::HOME},
        {"scenes/ui/mode_select/mode_select_local", StageView::SETUP},
        {"scenes/ui/mode_select/mode_select_vs_computer", StageView::SETUP},
        {"scenes/ui/mode_select/mode_select_online", StageView::SETUP},
        {"scenes/ui/social/private_lobby_screen", StageView::SETUP, true},
    };
    const std::string path = screen ? scenes::path_of(*screen) : "";
    const auto* found = std::ranges::find(STAGE_SCREENS, path, &StageScreen::path);
    return found == std::end(STAGE_SCREENS) ? nullptr : found;
}

void BoardStage::ready()
{
    tree().scene_changed.connect(this, &BoardStage::_follow_screen);
    _next_picture.timeout.connect(this, &BoardStage::_advance);
    _next_hop.timeout.connect(this, &BoardStage::_hop);
    if (auto* view = find_service<WorldView>())
        view->resized.connect(this, &BoardStage::_wake);
    if (auto* device = find_service<Device>())
        device->memory_low.connect(this, &BoardStage::_release);
}

// Following the screens -----------------------------------------------------------------------------------------------

void BoardStage::_follow_screen()
{
    // While a match is launched, _launch() holds the board itself and calls this again once its
    // flag is lowered.
    if (_is_launching || !gpu::is_on())
        return;
    auto* screen = dynamic_cast<Control*>(tree().current_scene());
    const StageScreen* stage_screen = _as_stage_screen(screen);
    if (!stage_screen) {
        _backdrops.clear();
        _detach();
        return;
    }
    // Pose and focus must be set before _attach(), which snaps the camera to them.
    _view.pose = stage_screen->pose;
    _is_still = stage_screen->is_still;
    _view.focus_rect = {};
    // There is no world before the first build or after _release(). _build() comes back here when
    // it is done.
    if (!_world) {
        _build();
        return;
    }
    const bool was_presented = _is_presented;
    std::erase_if(_backdrops, [](const auto& item) { return !item; });
    if (auto* background = screen->at<Control>("Background"))
        _backdrops.emplace_back(*background);
    _attach();
    // The board stays in view between two such screens, so only the new screen's controls fade in
    // over it.
    if (was_presented && !Motion::reduced()) {
        screen->set_opacity(0);
        tween(screen).opacity(1).over(SCREEN_FADE_IN_SEC);
    }
}

/// Prepares the meshes of the match, so that the match itself loads faster later.
Task<> BoardStage::_build()
{
    // If another screen opens during a build, the running build serves it too, because it ends by
    // following whatever screen is current then.
    if (_is_building)
        co_return;
    const Raised building(_is_building);
    const Task<bool> shapes = service<SceneLoader>().prepare(std::string(MatchScene::SCENE));
    if (!co_await ended(shapes) || !shapes.result()) {
        log_warning("BoardStage: plateau introuvable, les menus gardent leur décor.");
        co_return;
    }
    auto world = std::make_unique<StageWorld>();
    // Moving the pointer on the next line doesn't move the world, so this reference stays valid.
    _world = *world;
    _resting = std::move(world);
    _follow_screen();
}

void BoardStage::claim_backdrop(Control* item)
{
    if (!item || std::ranges::any_of(_backdrops, [item](const auto& backdrop) { return backdrop == item; }))
        return;
    _backdrops.emplace_back(*item);
    // A control claimed before the board is shown is hidden later by _attach().
    if (_is_presented)
        _hide_backdrops(true);
}

/// The backgrounds fade out the first time, and disappear at once after that.
void BoardStage::_hide_backdrops(bool at_once)
{
    constexpr double BACKDROP_FADE_SEC = 0.6;
    for (const auto& item : _backdrops)
        if (item && at_once)
            item->hide();
        else if (item)
            tween(*item).opacity(0).over(BACKDROP_FADE_SEC).call([item] { item->hide(); });
}

void BoardStage::_attach()
{
    if (std::exchange(_is_presented, true)) {
        _wake(); // this screen may show the board differently than the last one
        return _hide_backdrops(true);
    }
    _world->reset_pawns();
    // From here on the tree owns the world, and _resting is empty until _detach().
    tree().root().add_child(std::move(_resting));
    _world->camera().make_current();
    _world->light();
    _view.snap();
    // Until the first picture is drawn, a focus set by the new screen is applied with a jump
    // instead of a visible glide.
    _is_fresh = true;
    tree().drawn.connect_once(this, [this] { _is_fresh = false; });
    _advance();
    _next_hop.start(FIRST_HOP_SEC);
    // The exchange returns false the first time, which gives the slow fade unless motion is
    // reduced.
    _hide_backdrops(std::exchange(_was_ever_presented, true) || Motion::reduced());
    presented_changed.emit(true);
}

void BoardStage::_detach()
{
    if (!std::exchange(_is_presented, false))
        return;
    // Taking the world back keeps it for the next menu. Both timers must stop as well, since their
    // handlers move the world.
    _resting = tree().root().take_child(*_world);
    set_process(false);
    _next_picture.stop();
    _next_hop.stop();
    presented_changed.emit(false);
}

void BoardStage::_release()
{
    // A launch still reads the world's camera after _detach() has put the world aside, so it must
    // not be deleted then.
    if (!_is_presented && !_is_launching)
        _resting.reset();
}

// Motion --------------------------------------------------------------------------------------------------------------

void BoardStage::set_pose(Pose pose)
{
    _view.pose = pose;
    _wake();
}

void BoardStage::set_focus_rect(const Rect& rect)
{
    if (rect == _view.focus_rect)
        return;
    _view.focus_rect = rect;
    if (_is_fresh)
        _view.snap();
    _wake();
}

void BoardStage::_wake()
{
    if (!_is_presented)
        return;
    if (_is_fresh)
        _advance(); // nothing has been drawn yet, so the change is not visible
    else
        set_process(true);
}

void BoardStage::_advance()
{
    constexpr double LONGEST = 0.25; // seconds that one step may cover after a pause
    const std::int64_t now = tree().clock().microseconds();
    // After a pause of 3 seconds, the step covers 0.25, so that nothing leaps ahead. This also
    // caps the first step, as _advanced_at starts at 0.
    const double seconds = std::min(double(now - std::exchange(_advanced_at, now)) / 1e6, LONGEST);
    const Vec2 size = service<WorldView>().size();
    // The framing divides by the height of the view. A later resize calls _wake().
    if (size.x <= 0 || size.y <= 0)
        return;
    _view.is_calm = _is_still || Motion::reduced();
    _view.advance(seconds, size);
    const CameraPose pose = _view.camera();
    Camera& camera = _world->camera();
    camera.set_lens(pose.lens);
    camera.set_position(pose.eye);
    camera.look_at(pose.aim);
    _world->shade(_view.veil(), _view.dim());
    const bool is_hopping = _world->advance_hop(seconds);
    set_process(_view.is_gliding());
    if (!_view.is_gliding())
        _plan_next_picture(is_hopping);
}

void BoardStage::_plan_next_picture(bool is_hopping)
{
    constexpr double HOPPING = 1.0 / 24;
    // A hop needs 24 pictures a second to look smooth. Otherwise the interval depends on how fast
    // the corners move, and without any turning no further picture is planned.
    if (const float speed = _view.turning_speed(); speed > 0)
        _next_picture.start(is_hopping ? HOPPING : next_picture_after(service<WorldView>(), speed));
    else
        _next_picture.stop();
}

void BoardStage::_hop()
{
    if (!_is_still && !Motion::reduced() && !_is_launching) {
        _world->hop();
        _advance();
    }
    // Starts again even if no hop was allowed just now, so that hops resume once motion is
    // permitted.
    _next_hop.start(chance().between(3.5, 7.0));
}
