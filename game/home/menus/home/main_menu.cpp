/*
 * Builds the home screen, connects its buttons and keeps its badges up to date. The constructor
 * creates the controls; ready() then connects them to the services, shows the current news and
 * goes online, after the terms are accepted if that is still required. Buttons that lead to
 * another screen push its scene on the NavStack, and the play button fades the menu out first if
 * the board is presented. The chosen mode and the announced rewards are static, so they outlast
 * the screen. Whatever changes the space that controls need ends in _lay_out().
 */
#include "game/home/menus/home/main_menu.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/remote_config.h"
#include "game/home/menus/home/wheel_news.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/home/menus/setup/mode_select_local.h"
#include "game/home/menus/setup/mode_select_vs_computer.h"
#include "game/home/menus/terms/terms_acceptance.h"
#include "game/home/menus/terms/terms_acceptance_modal.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_badges.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings_screen/audio_mute_button.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/table/board/stage/board_stage.h"
#include "game/table/sound/audio_manager.h"

namespace {

struct Mode {
    const char *tab, *play;
    std::string_view scene;
};

}

// The index is both the tab's position and the value of `selected_mode`. The list of tabs in the
// constructor and the clamp in _choose_mode() count on three entries and must change together with
// this table.
static constexpr Mode MODES[] = {
    {"Local", "JOUER · LOCAL", ModeSelectLocal::SCENE},
    {"vs IA", "JOUER · VS IA", ModeSelectVsComputer::SCENE},
    {"En ligne", "JOUER · EN LIGNE", ModeSelectOnline::SCENE},
};

static constexpr std::string_view SETTINGS_SCENE = "scenes/ui/settings/settings_menu";
static constexpr std::string_view NOTIFICATIONS_SCENE = "scenes/ui/notifications/notification_center_screen";
static constexpr std::string_view LEADERBOARD_SCENE = "scenes/ui/leaderboard/leaderboard_screen";
static constexpr std::string_view MISSIONS_SCENE = "scenes/ui/missions/missions_screen";
static constexpr std::string_view SHOP_SCENE = "scenes/ui/shop/shop_screen";
static constexpr std::string_view FORTUNE_WHEEL_SCENE = "scenes/ui/fortune_wheel/fortune_wheel_screen";
static constexpr std::string_view RULEBOOK_SCENE = "scenes/ui/rules/rulebook_screen";
static constexpr std::string_view PROFILE_SCENE = "scenes/ui/social/profile_screen";

static constexpr char RULES_TOOLTIP[] = "Tutoriel — toutes les règles du jeu";

// The order of the tiles in a rail follows the declarations in the header, not this list. Tiles
// with an empty target get their own action in the body, because their press depends on a
// condition.
MainMenu::MainMenu()
    : _ranking(_add_tile(_left_rail, "ClassementTile", "leaderboard", "CLASSEMENT", "Classement", LEADERBOARD_SCENE)),
      _rewards(_add_tile(_left_rail, "RecompensesTile", "rewards", "RÉCOMPENSES", "Récompenses", MISSIONS_SCENE)),
      _shop(_add_tile(_left_rail, "BoutiqueTile", "shop", "BOUTIQUE", "Boutique", "")),
      _wheel(_add_tile(_right_rail, "RoueTile", "wheel", "ROUE", "Roue de la fortune", "")),
      _chest(_add_tile(_right_rail, "CoffreTile", "gift", "GRATUIT", "Coffre gratuit — regarder une pub", "")),
      _tutorial(_add_tile(_right_rail, "TutorielTile", "help", "TUTORIEL", RULES_TOOLTIP, RULEBOOK_SCENE))
{
    place(anchors::FULL);
    _content.place(anchors::FULL);
    for (Control* part : std::initializer_list<Control*>{&_content, &_layout, &_hero})
        part->set_pointer_mode(PointerMode::IGNORE);
    _title_lockup.set_horizontal(Align::CENTER);
    _modes.set_fill(true);
    _modes.set_tabs({MODES[0].tab, MODES[1].tab, MODES[2].tab});
    _modes.tab_selected.connect(this, &MainMenu::_choose_mode);
    // Restores the mode of the last visit and gives the play button its text. The layout that this
    // asks for returns at once, as the menu isn't in the tree yet.
    _choose_mode(selected_mode);
    _play_button.set_minimum_size({0, 68});
    _play_button.set_cut(true);
    _play_button.pressed.connect(this, &MainMenu::_play);

    _shop.pressed.connect(this, [this] { _open_if_on("shop", SHOP_SCENE); });
    _wheel.pressed.connect(this, [this] { _open_if_on("fortune_wheel", FORTUNE_WHEEL_SCENE); });
    _chest.pressed.connect(this, &MainMenu::_open_free_chest);
    _add_top_bar();
    ButtonJuice::attach(*this);
}

/// Returns null if the widget's module is missing.
static Control* _add_widget(Node& parent, std::string_view path)
{
    // The pointer is taken before the parent becomes the owner, and stays valid afterwards. A
    // scene that isn't a Control is not added and is destroyed on return.
    auto scene = scenes::build(path);
    auto* widget = dynamic_cast<Control*>(scene.get());
    if (widget)
        parent.add_child(std::move(scene));
    return widget;
}

void MainMenu::_add_top_bar()
{
    _top_bar.set_background(TopBar::NONE);
    _top_bar.set_show_back(false);
    // Both places get their own pair of buttons, because the layout shows those in the bar in
    // landscape and those in the rail in portrait.
    for (Node* row : std::initializer_list<Node*>{&_top_bar.audio_controls(), &_audio_rail})
        for (const auto channel : {AudioMuteButton::MUSIC, AudioMuteButton::SFX})
            row->add<AudioMuteButton>(channel);
    for (AudioMuteButton* button : _audio_rail.all<AudioMuteButton>())
        button->set_variation("BoardIconButton");
    const auto lead_to = [this](IconButton& button, const char* tooltip, std::string_view scene) {
        button.set_tooltip(tooltip);
        button.pressed.connect(this, [this, scene] { _open(scene); });
    };
    lead_to(_help, RULES_TOOLTIP, RULEBOOK_SCENE);
    lead_to(_notices, "Notifications", NOTIFICATIONS_SCENE);
    lead_to(_settings, "Paramètres", SETTINGS_SCENE);

    _account = _add_widget(_top_bar.lead(), ACCOUNT_CARD);
    // The cast also fails for a missing card. A card that isn't a Button is shown, but doesn't
    // open the profile.
    if (auto* card = dynamic_cast<Button*>(_account))
        card->pressed.connect(this, [this] { _open(PROFILE_SCENE); });
    _event = _add_widget(_top_bar.lead(), EVENT_BADGE);
    _add_widget(_top_bar.lead(), ENERGY_CHIP);
    _top_bar.lead().resized.connect(this, &MainMenu::_lay_out); // the title keeps clear of the player's name
    _tier_badge = _add_widget(_title_lockup, TIER_BADGE);
    // The badge shares the space of the title, so the title must be fitted again when the badge
    // appears or disappears.
    if (_tier_badge)
        _tier_badge->shown_changed.connect(this, &MainMenu::_lay_out);
}

// The handler keeps `target` as a view, so its text must live as long as the tile. The scene
// constants do.
RailTile& MainMenu::_add_tile(
    Column& rail, std::string name, std::string icon, std::string caption, std::string tooltip, std::string_view target)
{
    auto& tile = add_part<RailTile>(rail, std::move(name), std::move(icon), std::move(caption), std::move(tooltip));
    if (!target.empty())
        tile.pressed.connect(this, [this, target] { _open(target); });
    return tile;
}

void MainMenu::ready()
{
    AudioManager::choose(AudioManager::ACCUEIL);
    if (auto* stage = find_service<BoardStage>())
        stage->presented_changed.connect(this, &MainMenu::_lay_out);
    NavBadges::watch_rewards(this, &MainMenu::_show_news);
    if (auto* unread = find_service<UnreadNotifications>())
        unread->changed.connect(this, &MainMenu::_show_news);
    if (auto* wheel = find_service<WheelNews>()) {
        wheel->state_changed.connect(this, &MainMenu::_show_news);
        wheel->unrevealed_changed.connect(this, &MainMenu::_announce_wheel_rewards);
    }
    // The signals only report later changes, so the present state has to be read once.
    _show_news();
    _chest.set_visible(find_service<RewardedAds>() != nullptr);
    Responsive::bind(this, &MainMenu::_lay_out);
    _greet();
    add<LiveStatsPoller>().updated.connect(&_live, &LiveOnlineChip::apply);
    // If the terms need no answer, the menu goes online at once. Otherwise this waits for the
    // player to accept, and declining quits the game.
    if (!TermsAcceptance::is_required())
        return _get_online();
    auto& question = add<TermsAcceptanceModal>();
    question.accepted.connect(this, &MainMenu::_get_online);
    question.declined.connect([] { service<Device>().quit(); });
    question.open();
}

/// Animates the title and the play button when the game starts. Later visits show them without an animation.
void MainMenu::_greet()
{
    // exchange() returns the old value: false on the first call, which goes on to the animations,
    // and true on all later ones.
    static bool has_greeted = false;
    if (std::exchange(has_greeted, true))
        return;
    MotionPresets::play_enter(_title, MotionPresets::STAMP);
    MotionPresets::play_enter(_card, MotionPresets::SLIDE_UP, {.distance = 60.f, .seconds = 0.4});
}

void MainMenu::_show_news()
{
    _rewards.set_badge_count(NavBadges::rewards_count());
    const auto* unread = find_service<UnreadNotifications>();
    _unread.set_count(unread ? unread->count() : 0);
    const auto* wheel = find_service<WheelNews>();
    _wheel.set_badge_dot(wheel && (wheel->has_free_spin_available() || !wheel->unrevealed_transactions().empty()));
}

/// Announces each reward once per run.
Task<> MainMenu::_announce_wheel_rewards()
{
    _show_news();
    // Rewards that arrive while the question is open aren't recorded here, so they still count as
    // new at the next signal.
    if (_wheel_prompt && _wheel_prompt->is_visible())
        co_return;
    // The loop inserts every id, even after it has found a new one, so several new rewards lead to
    // a single question. If "a" is known and "b" is not, the result is true and both are known
    // afterwards.
    bool is_new = false;
    for (const std::string& id : service<WheelNews>().unrevealed_transactions())
        is_new |= wheel_prompted_ids.insert(id).second;
    if (!is_new)
        co_return;
    if (!_wheel_prompt)
        _wheel_prompt = &add_part<ConfirmModal>(*this, "WheelPrompt");
    const auto answer = co_await _wheel_prompt->ask(
        "Ta récompense est prête !", "Un gain de la Roue de la fortune t'attend.", "Voir", "Plus tard");
    if (answer == ConfirmModal::CONFIRMED)
        _open(FORTUNE_WHEEL_SCENE);
}

void MainMenu::_get_online()
{
    service<BackendTransport>().ensure_online_ready_async();
}

// Actions of the player -----------------------------------------------------------------------------------------------

void MainMenu::_choose_mode(int mode)
{
    // An index outside the table is moved to the nearest mode, for example 5 to 2.
    selected_mode = std::clamp(mode, 0, 2);
    _modes.set_selected(selected_mode);
    IconCatalog::decorate_button(_play_button, MODES[selected_mode].play, "play", 28);
    // The new text can have another width, and the layout chooses the text size that fits the
    // button.
    _lay_out();
}

void MainMenu::_open(std::string_view scene)
{
    service<NavStack>().push(std::string(scene));
}

void MainMenu::_open_if_on(std::string_view feature, std::string_view scene)
{
    // The feature is checked at each press, not when the menu is built.
    if (service<RemoteConfig>().guard(feature))
        _open(scene);
}

void MainMenu::_open_free_chest()
{
    if (auto* ads = find_service<RewardedAds>())
        ads->watch(RewardedAds::COINS_TOPUP);
}

/// Moves the board to its place behind the next screen while this one fades out.
Task<> MainMenu::_play()
{
    const std::string scene(MODES[selected_mode].scene);
    auto& cover = add<Control>(); // blocks all other buttons from now on
    cover.place(anchors::FULL);
    cover.set_pointer_mode(PointerMode::STOP);
    auto* stage = find_service<BoardStage>();
    // Without a presented board, or with reduced motion, the next screen is pushed without a fade.
    if (stage && stage->is_presented() && !Motion::reduced()) {
        _play_button.set_disabled(true);
        stage->set_pose(StageView::SETUP);
        // The area set by _frame_board() was computed for this menu, so it is cleared for the new
        // pose.
        stage->set_focus_rect({});
        co_await tween(this).opacity(0).over(PLAY_FADE_SEC).curve(SINE_IN);
    }
    auto& nav = service<NavStack>();
    nav.push(scene);
    // At least one frame passes before the first check, and the menu stays covered until loading
    // ends.
    do
        co_await next_frame();
    while (nav.is_loading());
    // The player is still here if the other screen didn't open.
    cover.queue_free();
    _play_button.set_disabled(false);
    set_opacity(1);
    if (stage)
        stage->set_pose(StageView::HOME);
    // Also brings back the board's area that was cleared above, since the layout schedules
    // _frame_board().
    _lay_out();
}
