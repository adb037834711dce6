/*
 * Declares the home screen together with the tree of its parts. Most parts are references that are
 * bound where they are declared, so the order of declaration is the order of construction, and a
 * part must stand below the one it is added to. A change of size or language leads to the same
 * layout method.
 */
#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/menus/home/rail_tile.h"
#include "game/menus/home/street_title.h"
#include "game/navigation/bottom_nav_bar.h"
#include "game/navigation/top_bar.h"
#include "game/widgets/kit/icon_button.h"
#include "game/widgets/kit/part.h"
#include "game/widgets/kit/segmented_tabs.h"

/// The home screen: the game's name, one large button that leads to a match, and tiles for everything else, before the
/// board that turns behind them.
class MainMenu : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/main_menu";
    // Used for the fade in _play(), in seconds.
    static constexpr double PLAY_FADE_SEC = 0.2;

    MainMenu();

    /// The way to play that the player chose last in this run.
    inline static int selected_mode = 0;

private:
    void ready() override;
    void resize() override { _lay_out(); }
    // Texts may get longer or shorter in another language, which changes the room they need.
    void language_change() override { _lay_out(); }

    // Adds a tile to the rail and connects it with the scene it opens. The target is not copied
    // and must last as long as the tile.
    RailTile& _add_tile(Column& rail, std::string name, std::string icon, std::string caption, std::string tooltip,
        std::string_view target);

    // Where everything stands
    void _lay_out();
    void _lay_out_rails(bool is_wide);
    void _frame_board();

    // What the player does
    void _choose_mode(int mode);
    void _open(std::string_view scene);
    // A coroutine: it is suspended during the fade and while the next screen loads, and goes on if
    // the menu is still there.
    Task<> _play();

    Margin& _content = add_part<Margin>(*this, "Content");
    Box& _layout = add_part<Box>(_content, "Layout", Box::COLUMN, 16.f);
    Column& _hero = add_part<Column>(_layout, "Hero", 8.f);
    StreetTitle& _title = add_part<StreetTitle>(_hero, "TitleLabel");
    PanelBox& _card = add_part<PanelBox>(_layout, "DecisionCard", "Surface1");
    Margin& _card_margin = add_part<Margin>(_card, "CardMargin");
    Column& _decision = _card_margin.add<Column>(12);
    SegmentedTabs& _modes = add_part<SegmentedTabs>(_decision, "ModeTabs");
    Button& _play_button = add_part<Button>(_decision, "PlayButton", "", "CtaPrimary");

    Column& _left_rail = add_part<Column>(*this, "LeftRail", 8.f);
    // Bound by the constructor through _add_tile(), which needs the rail above to exist already.
    RailTile &_ranking, &_rewards, &_shop;
    Column& _right_rail = add_part<Column>(*this, "RightRail", 8.f);
    RailTile &_wheel, &_chest, &_tutorial;
    Column& _audio_rail = add_part<Column>(*this, "AudioRail", 8.f);

    TopBar& _top_bar = add_part<TopBar>(*this, "TopBar", "");
    // This button and the next two are put into the bar, so _top_bar must be declared before them.
    IconButton& _help = add_part<IconButton>(_top_bar.actions(), "HelpButton", "help");
    IconButton& _notices = add_part<IconButton>(_top_bar.actions(), "NotificationsButton", "notification");
    IconButton& _settings = add_part<IconButton>(_top_bar.actions(), "SettingsButton", "settings");
    BottomNavBar& _tabs = add<BottomNavBar>();
};
