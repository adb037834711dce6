/*
 * Builds the home screen and leads from it to the others. Tiles and icon buttons push their scene
 * directly, while the play button takes the scene of the chosen mode and may fade the menu out
 * first. The chosen mode is static, so a menu that is built again begins with the last choice. The
 * board stage is optional: without it the menu works, but opens a match without the fade.
 */
#include "game/menus/home/main_menu.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "game/board/stage/board_stage.h"
#include "game/display/responsive.h"
#include "game/menus/home/coming_soon_screen.h"
#include "game/navigation/nav_stack.h"
#include "game/settings_screen/audio_mute_button.h"
#include "game/sound/audio_manager.h"
#include "game/widgets/kit/elevation.h"
#include "game/widgets/motion/button_juice.h"
#include "game/widgets/motion/motion.h"

namespace {

// What a way to play needs: the text of its tab, the text it gives the play button, and the scene
// that the button opens.
struct Mode {
    const char *tab, *play;
    std::string_view scene;
};

}

// The position here is the number of the tab and the value of selected_mode. A fourth mode would
// also need a place in set_tabs() and a higher limit in _choose_mode().
static constexpr Mode MODES[] = {
    {"Local", "JOUER · LOCAL", "scenes/ui/mode_select/mode_select_local"},
    {"vs IA", "JOUER · VS IA", "scenes/ui/mode_select/mode_select_vs_computer"},
    {"En ligne", "JOUER · EN LIGNE", "scenes/ui/mode_select/mode_select_online"},
};

static constexpr std::string_view SETTINGS_SCENE = "scenes/ui/settings/settings_menu";
static constexpr std::string_view NOTIFICATIONS_SCENE = "scenes/ui/notifications/notification_center_screen";
static constexpr std::string_view LEADERBOARD_SCENE = "scenes/ui/leaderboard/leaderboard_screen";
static constexpr std::string_view MISSIONS_SCENE = "scenes/ui/missions/missions_screen";
static constexpr std::string_view SHOP_SCENE = "scenes/ui/shop/shop_screen";
static constexpr std::string_view FORTUNE_WHEEL_SCENE = "scenes/ui/fortune_wheel/fortune_wheel_screen";
static constexpr std::string_view RULEBOOK_SCENE = "scenes/ui/rules/rulebook_screen";

static constexpr char RULES_TOOLTIP[] = "Tutoriel — toutes les règles du jeu";

// The tiles are references, so they must be bound here. They are created in the order in which the
// class declares them, whatever the order of this list, and that is also the order in which they
// join their rails.
MainMenu::MainMenu()
    : _ranking(_add_tile(_left_rail, "ClassementTile", "leaderboard", "CLASSEMENT", "Classement", LEADERBOARD_SCENE)),
      _rewards(_add_tile(_left_rail, "RecompensesTile", "rewards", "RÉCOMPENSES", "Récompenses", MISSIONS_SCENE)),
      _shop(_add_tile(_left_rail, "BoutiqueTile", "shop", "BOUTIQUE", "Boutique", SHOP_SCENE)),
      _wheel(_add_tile(_right_rail, "RoueTile", "wheel", "ROUE", "Roue de la fortune", FORTUNE_WHEEL_SCENE)),
      _chest(_add_tile(
          _right_rail, "CoffreTile", "gift", "GRATUIT", "Coffre gratuit — regarder une pub", ComingSoonScreen::SCENE)),
      _tutorial(_add_tile(_right_rail, "TutorielTile", "help", "TUTORIEL", RULES_TOOLTIP, RULEBOOK_SCENE))
{
    place(anchors::FULL);
    _content.place(anchors::FULL);
    // These only arrange other parts. They let the pointer through, so that they don't catch what
    // is meant for something behind them.
    for (Control* part : std::initializer_list<Control*>{&_content, &_layout, &_hero})
        part->set_pointer_mode(PointerMode::IGNORE);
    _title.set_horizontal(Align::CENTER);
    _modes.set_fill(true);
    _modes.set_tabs({MODES[0].tab, MODES[1].tab, MODES[2].tab});
    _modes.tab_selected.connect(this, &MainMenu::_choose_mode);
    // Called by hand once, so that the tab and the play button show the mode before the player
    // touches anything.
    _choose_mode(selected_mode);
    _play_button.set_minimum_size({0, 68});
    _play_button.override_theme("text_size", 25.f);
    _play_button.pressed.connect(this, &MainMenu::_play);

    _top_bar.set_background(TopBar::NONE);
    _top_bar.set_show_back(false);
    // The bar and the rail each get buttons of their own for music and effects.
    for (Node* row : std::initializer_list<Node*>{&_top_bar.audio_controls(), &_audio_rail})
        for (const auto channel : {AudioMuteButton::MUSIC, AudioMuteButton::SFX})
            row->add<AudioMuteButton>(channel);
    _help.set_tooltip(RULES_TOOLTIP);
    _help.pressed.connect(this, [this] { _open(RULEBOOK_SCENE); });
    _notices.set_tooltip("Notifications");
    _notices.pressed.connect(this, [this] { _open(NOTIFICATIONS_SCENE); });
    _settings.set_tooltip("Paramètres");
    _settings.pressed.connect(this, [this] { _open(SETTINGS_SCENE); });
    ButtonJuice::attach(*this);
}

RailTile& MainMenu::_add_tile(
    Column& rail, std::string name, std::string icon, std::string caption, std::string tooltip, std::string_view target)
{
    auto& tile = add_part<RailTile>(rail, std::move(name), std::move(icon), std::move(caption), std::move(tooltip));
    // The scene is kept as a view, not as a copy, so its text must outlive the tile. The constants
    // passed by the constructor do.
    tile.pressed.connect(this, [this, target] { _open(target); });
    return tile;
}

void MainMenu::ready()
{
    AudioManager::choose(AudioManager::ACCUEIL);
    // The layout depends on whether the board is presented, so it is done again when that changes.
    if (auto* stage = find_service<BoardStage>())
        stage->presented_changed.connect(this, &MainMenu::_lay_out);
    Responsive::bind(this, &MainMenu::_lay_out);
}

// What the player does ------------------------------------------------------------------------------------------------

void MainMenu::_choose_mode(int mode)
{
    // Keeps the value usable as an index into MODES: -1 becomes 0 and 5 becomes 2.
    selected_mode = std::clamp(mode, 0, 2);
    _modes.set_selected(selected_mode);
    IconCatalog::decorate_button(_play_button, MODES[selected_mode].play, "play", 28);
}

void MainMenu::_open(std::string_view scene)
{
    service<NavStack>().push(std::string(scene));
}

/// The board glides to where it stands behind the next screen while this one fades.
Task<> MainMenu::_play()
{
    auto* stage = find_service<BoardStage>();
    // Without a board on show, or when the player wants less motion, the next screen is opened at
    // once.
    if (stage && stage->is_presented() && !Motion::reduced()) {
        // The fade takes several frames, and another press during that time would start a second
        // _play().
        _play_button.set_disabled(true);
        stage->set_pose(StageView::SETUP);
        stage->set_focus_rect({});
        co_await tween(this).opacity(0).over(PLAY_FADE_SEC).curve(SINE_IN);
    }
    auto& nav = service<NavStack>();
    nav.push(std::string(MODES[selected_mode].scene));
    // Waits one frame at least, and then for as long as the next screen is loading.
    do
        co_await next_frame();
    while (nav.is_loading());
    // Still here: the other screen did not open.
    _play_button.set_disabled(false);
    // Takes back the fade, which would otherwise leave a menu that is there but can't be seen.
    set_opacity(1);
    if (stage)
        stage->set_pose(StageView::HOME);
    _lay_out();
}
