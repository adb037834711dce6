#include "game/interface/navigation/loading_screen.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/scene/within.h"
#include "engine/ui/containers.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/notices.h"
#include "game/interface/display/transition_manager.h"
#include "game/interface/navigation/scene_loader.h"
#include "game/interface/widgets/dialogs/text_panel.h"
#include "game/interface/widgets/kit/circular_progress.h"

static constexpr std::string_view TIPS[] = {
    "Fais un 6 pour sortir un pion de ta maison et rejoindre le plateau.",
    "Arrête-toi sur un pion adverse tout seul : il est capturé !",
    "Regroupe 2 pions ou plus sur la même case pour former une barrière : elle bloque le passage et l'atterrissage des "
    "pions adverses.",
    "Un double-six sur ta case de départ bloquée par une barrière ennemie la détruit et capture tous les pions dessus "
    "d'un coup !",
    "En mode Classement complet, terminer tes 4 pions libère tous les pions adverses que tu retenais en otage.",
    "Consulte l'historique de la partie pour revoir les derniers coups.",
    "Utilise les emotes pour narguer tes adversaires après une capture !",
};

/// Above the cover, which hides the screen itself.
static constexpr int TIP_LAYER = TransitionManager::OVERLAY_LAYER + 1;

static Control& _add_tips(Node& screen)
{
    auto& layer = screen.add<Layer>(TIP_LAYER);
    layer.set_name("TipLayer");
    auto& middle = layer.add<Center>();
    middle.place(anchors::FULL);
    middle.set_pointer_mode(PointerMode::IGNORE);
    auto& column = middle.add<Column>(28);
    column.set_opacity(0);

    auto& progress = column.add<CircularProgress>();
    progress.set_name("CircularProgress");
    progress.set_minimum_size({72, 72});
    progress.set_horizontal(Align::CENTER);

    auto& panel = column.add<TextPanel>("DialogPanel", 320);
    panel.set_name("TipPanel");
    auto& texts = panel.add<Margin>(Sides::both(24, 20)).add<Column>(10);
    auto& title = texts.add<Label>("Le savais-tu ?", "TitleS");
    title.set_text_align(HorizontalAlign::CENTER);
    title.override_theme("text", CircularProgress::GOLD);
    auto& tip = texts.add<Label>(std::string(TIPS[chance().below(std::size(TIPS))]), "BodyM");
    tip.set_name("TipLabel");
    tip.set_wrap(true);
    tip.set_text_align(HorizontalAlign::CENTER);
    return column;
}

LoadingScreen::LoadingScreen() : _tips(_add_tips(*this)), _progress(*find<CircularProgress>("CircularProgress"))
{
    place(anchors::FULL);
    // Has the colour of the cover, so that the cover's edge stays invisible if the device is turned meanwhile.
    add<ColorFill>(TransitionManager::FILL_COLOR).place(anchors::FULL);
}

void LoadingScreen::ready()
{
    _reveal_tip();
    _bring_match();
}

/// Waits first, so that nothing moves on a screen that is only shown briefly. The ring shows that the game is working,
/// not how much of the work is done.
Task<> LoadingScreen::_reveal_tip()
{
    co_await seconds(TIP_REVEAL_DELAY_SEC);
    tween(_tips).opacity(1).over(TIP_FADE_SEC);
    _pacing = tween(_progress)
                  .value(_progress.value(), 0.92, [this](double value) { _progress.set_value(value); })
                  .over(PROGRESS_PACE_SEC);
}

/// Uncovers whatever replaces this screen: the match, or another screen that the player has been called to.
void LoadingScreen::leave()
{
    if (auto* transition = find_service<TransitionManager>())
        transition->continue_reveal();
}

Task<> LoadingScreen::_bring_match()
{
    auto match = co_await _load();
    _pacing.kill();
    _progress.set_value(1);
    if (match)
        tree().change_scene(std::move(match));
    else {
        Notices::screen_failed();
        tree().change_scene(FALLBACK_SCENE);
    }
}

Task<std::unique_ptr<Node>> LoadingScreen::_load()
{
    const std::string target = service<SceneLoader>().consume();
    if (target.empty()) {
        log_warning("LoadingScreen: aucune scène en attente (SceneLoader.goto_scene() non appelé).");
        co_return nullptr;
    }
    const Task<bool> preparing = service<SceneLoader>().prepare(target);
    co_await _warm_up(target);
    auto match = co_await preparing ? scenes::build(target) : nullptr;
    if (!match)
        log_warning("LoadingScreen: Échec du chargement de {}.", target);
    co_return match;
}

/// Waits for two drawn frames. If nothing is drawn, the match starts anyway after a timeout.
Task<> LoadingScreen::_warm_up(std::string scene_path)
{
    const auto& warm_up = scenes::about(scene_path).warm_up;
    if (!warm_up)
        co_return;
    Node& drawing = add_child(warm_up());
    const double end = tree().clock().milliseconds() + WARM_UP_TIMEOUT_SEC * 1000;
    for (int drawn = 0; drawn < 2 && tree().clock().milliseconds() < end; drawn++)
        co_await within(WARM_UP_TIMEOUT_SEC, tree().drawn);
    drawing.queue_free();
}
