#include "game/app/program.h"
#include "engine/gpu/device.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/worker.h"
#include "engine/ui/interface.h"
#include "engine/world/world_view.h"
#include "game/app/options.h"
#include "game/app/scenes.h"
#include "game/board/scenes.h"
#include "game/match/game_setup.h"
#include "game/match/match_services.h"
#include "game/widgets/display/display_metrics.h"
#include "game/widgets/display/keyboard_avoider.h"
#include "game/widgets/nav/nav_stack.h"
#include "game/widgets/nav/notice_layer.h"
#include "game/widgets/nav/scene_loader.h"
#include "game/widgets/nav/transition_manager.h"
#include "game/widgets/settings/render_quality.h"
#include "game/widgets/settings/settings_manager.h"
#include "game/widgets/theme/game_theme.h"

Program::Program(Device& device, const Options& options) : _device(device)
{
    add_scenes();
    _tree.provide_service<Device>(device);
    _start_services(options);
}

Program::~Program() = default;

/// Each service stands after those that it relies on from its first moment.
void Program::_start_services(const Options& options)
{
    // The engine's
    _tree.start_service<Worker>(options.wants_pictures() ? 0 : 2);
    _tree.start_service<WorldView>(); // the interface shows it behind everything
    _interface = &_tree.start_service<Interface>();

    // The player's device and wishes
    auto& settings = _tree.start_service<SettingsManager>(std::vector{"--server=" + options.server});
    if (!options.locale.empty())
        settings.language_code = options.locale;
    _tree.start_service<DisplayMetrics>();
    _tree.start_service<KeyboardAvoider>();
    _tree.start_service<RenderQuality>();
    _interface->set_theme(game_theme());

    // The way from screen to screen
    _tree.start_service<SceneLoads>();
    _tree.start_service<SceneLoader>();
    _tree.start_service<TransitionManager>();
    _tree.start_service<NavStack>();
    _tree.start_service<NoticeLayer>();

    // The match
    start_match_services(_tree);
    start_board_services(_tree);
}

/// Until there is a home screen, the game begins with a match of one person against three computer players.
static void _prepare_first_match()
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
}

bool Program::open(const std::string& scene)
{
    if (!scene.empty())
        return _tree.change_scene(scene);
    if (scenes::exists(FIRST_SCENE))
        return _tree.change_scene(FIRST_SCENE);
    _prepare_first_match();
    return _tree.change_scene(NavStack::MATCH_SCENE);
}

void Program::draw(RenderTarget* target)
{
    gpu::draw_to(target, _device.facts().window_size);
    gpu::clear({0, 0, 0, 1});
    _interface->draw(_painter);
}
