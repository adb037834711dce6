#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/home/menus/home/live_online_chip.h"
#include "game/home/menus/home/menu_parallax_background.h"
#include "game/home/menus/home/rail_tile.h"
#include "game/home/menus/home/street_title.h"
#include "game/interface/navigation/bottom_nav_bar.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include <set>

class ConfirmModal;

/// The home screen: the title, one large button to play, and tiles for everything else, in front of the turning board.
///
/// Other modules add their widgets by registering them as scenes with the paths below.
class MainMenu : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/main_menu";
    static constexpr std::string_view ACCOUNT_CARD = "ui/account/account_card";
    static constexpr std::string_view EVENT_BADGE = "ui/events/event_badge";
    static constexpr std::string_view ENERGY_CHIP = "ui/economy/energy_chip";
    static constexpr std::string_view TIER_BADGE = "ui/battle_pass/hex_tier_badge";
    static constexpr double PLAY_FADE_SEC = 0.2;

    MainMenu();

    /// The mode that the player chose last in this run of the game.
    inline static int selected_mode = 0;
    /// The rewards of the wheel that were announced in this run.
    inline static std::set<std::string> wheel_prompted_ids;

private:
    void ready() override;
    void resize() override { _lay_out(); }
    void language_change() override { _lay_out(); }

    RailTile& _add_tile(Column& rail, std::string name, std::string icon, std::string caption, std::string tooltip,
        std::string_view target);
    void _add_top_bar();
    void _show_news();
    void _get_online();
    void _greet();

    // Layout
    void _lay_out();
    float _header_end() const;
    void _lay_out_rails(bool is_wide);
    void _lay_out_hero(bool is_wide, const Sides& occupied, float rail_height);
    void _place_event(bool is_wide, bool is_left, float below_tiles);
    void _frame_board();
    Rect _free_for_board() const;

    // Actions of the player
    void _choose_mode(int mode);
    void _open(std::string_view scene);
    /// Like _open(), but only if the server has enabled the feature.
    void _open_if_on(std::string_view feature, std::string_view scene);
    void _open_free_chest();
    Task<> _play();
    Task<> _announce_wheel_rewards();

    MenuParallaxBackground& _background = add_part<MenuParallaxBackground>(*this, "Background");
    Margin& _content = add_part<Margin>(*this, "Content");
    Box& _layout = add_part<Box>(_content, "Layout", Box::COLUMN, 16.f);
    Column& _hero = add_part<Column>(_layout, "Hero", 8.f);
    Box& _title_lockup = add_part<Box>(_hero, "TitleLockup", Box::COLUMN, 20.f);
    StreetTitle& _title = add_part<StreetTitle>(_title_lockup, "TitleLabel");
    Control* _tier_badge = nullptr;
    PanelBox& _card = add_part<PanelBox>(_layout, "DecisionCard", "Surface1");
    Margin& _card_margin = add_part<Margin>(_card, "CardMargin");
    Column& _decision = _card_margin.add<Column>(12);
    SegmentedTabs& _modes = add_part<SegmentedTabs>(_decision, "ModeTabs");
    Button& _play_button = add_part<Button>(_decision, "PlayButton", "", "CtaPrimary");

    Column& _left_rail = add_part<Column>(*this, "LeftRail", 8.f);
    RailTile &_ranking, &_rewards, &_shop;
    Column& _right_rail = add_part<Column>(*this, "RightRail", 8.f);
    RailTile &_wheel, &_chest, &_tutorial;
    LiveOnlineChip& _live = add_part<LiveOnlineChip>(*this, "LiveChip");
    Box& _audio_rail = add_part<Box>(*this, "AudioRail", Box::COLUMN, 8.f);

    TopBar& _top_bar = add_part<TopBar>(*this, "TopBar", "");
    IconButton& _help = add_part<IconButton>(_top_bar.actions(), "HelpButton", "help");
    IconButton& _notices = add_part<IconButton>(_top_bar.actions(), "NotificationsButton", "notification");
    NotificationBadge& _unread = add_part<NotificationBadge>(_notices, "NotificationsBadge");
    IconButton& _settings = add_part<IconButton>(_top_bar.actions(), "SettingsButton", "settings");
    Control* _account = nullptr;
    Control* _event = nullptr;
    float _header = 0; ///< where the upper bar ended at the last layout
    BottomNavBar& _tabs = add<BottomNavBar>();
    ConfirmModal* _wheel_prompt = nullptr;
};
