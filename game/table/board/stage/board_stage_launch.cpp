#include "engine/base/log.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/picture.h"
#include "engine/world/world_view.h"
#include "game/interface/navigation/scene_loader.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/stage/board_stage.h"

// The transition from a menu into the match, during which the same board seems to stay in view.

void BoardStage::launch_match(const std::string& scene_path)
{
    if (can_launch())
        _launch(scene_path);
    else
        log_warning("BoardStage: launch_match() appelé alors que le plateau n'est pas montré.");
}

namespace {

/// Covers everything while the scenes change, and blocks all presses until `fade` is called.
class LaunchCover : public Layer {
public:
    static constexpr int OVERLAY_LAYER = 105; ///< above the panels of menus, below the loading screen

    LaunchCover() : Layer(OVERLAY_LAYER)
    {
        _blocker.place(anchors::FULL);
        _blocker.set_pointer_mode(PointerMode::STOP);
        _still.place(anchors::FULL);
        _still.set_pointer_mode(PointerMode::IGNORE);
    }
    void freeze(const Image& picture)
    {
        if (!picture.is_empty())
            _still.set_texture(std::make_shared<Texture>(picture));
    }
    /// Fades the cover out. The player can already use what lies beneath.
    Tween fade(double length)
    {
        _blocker.set_pointer_mode(PointerMode::IGNORE);
        return tween(_still).opacity(0).over(length);
    }

private:
    Control& _blocker = add<Control>();
    Picture& _still = _blocker.add<Picture>(nullptr, Picture::STRETCH);
};

}

Task<> BoardStage::_launch(std::string scene_path)
{
    constexpr double HANDOFF_SEC = 0.9, CROSSFADE_SEC = 0.25;
    Raised launching(_is_launching);
    const Weak<LaunchCover> cover(tree().root().add<LaunchCover>());
    auto scene = co_await _glide_until_ready(scene_path);
    if (!scene) {
        cover->queue_free();
        launching.lower();
        _abort_launch();
        co_return;
    }
    co_await tree().drawn;
    cover->freeze(service<WorldView>().read());
    _detach();
    const Weak<MatchScene> match(dynamic_cast<MatchScene*>(scene.get()));
    if (match)
        match->intro().intro_style = MatchIntroDirector::EMERGE; // the pawns have just left the same board
    tree().change_scene(std::move(scene));
    // The match shows the same view until the still picture has faded, however long its first frames take.
    const auto stay = [&] {
        if (match && !Motion::reduced())
            match->camera().begin_handoff(_world->camera(), HANDOFF_SEC, CROSSFADE_SEC);
    };
    stay();
    co_await frames(4);
    stay();
    launching.lower();
    _follow_screen(); // the match may already be over, and a menu be open again
    co_await cover->fade(Motion::dur(CROSSFADE_SEC));
    cover->queue_free();
}

/// Fades the menu, sends the pawns off and lowers the camera to the board while the match is loaded. Returns null if
/// that fails, or if the screen has changed meanwhile.
Task<std::unique_ptr<Node>> BoardStage::_glide_until_ready(std::string scene_path)
{
    constexpr double UI_FADE_SEC = 0.32, LAUNCH_GLIDE_SEC = 1.05; // until the last pawn has gone
    const Task<bool> loading = service<SceneLoader>().prepare(scene_path);
    const Weak<Node> screen(tree().current_scene());
    if (auto* menu = dynamic_cast<Control*>(screen.get()))
        tween(menu).opacity(0).over(Motion::dur(UI_FADE_SEC));
    _view.focus_rect = {};
    set_pose(StageView::LAUNCH);
    if (Motion::reduced()) {
        _world->hide_pawns();
        _view.snap();
    } else {
        _world->send_pawns_off(UI_FADE_SEC / 2);
        co_await seconds(LAUNCH_GLIDE_SEC);
    }
    const bool is_ready = co_await ended(loading) && loading.result();
    auto scene = is_ready ? scenes::build(scene_path) : nullptr;
    if (!scene)
        log_warning("BoardStage: échec du chargement de {}.", scene_path);
    else if (tree().current_scene() != screen)
        scene.reset();
    co_return scene;
}

/// Shows the menu again, and the board as it was behind it.
void BoardStage::_abort_launch()
{
    if (auto* screen = dynamic_cast<Control*>(tree().current_scene()))
        tween(screen).opacity(1).over(Motion::dur(0.2));
    _world->reset_pawns();
    _follow_screen();
}
