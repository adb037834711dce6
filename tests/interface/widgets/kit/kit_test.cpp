/*
 * Places the small building blocks of the interface on a test screen and checks what they show,
 * how large they are and which presses they report. The screen starts in portrait, and some tests
 * turn or resize it to see a widget change its layout. Signals are collected in local lists or
 * counters, so a repeated or forbidden press shows up as an extra entry. The last tests run the
 * clock to see that animations and notices stop when they should.
 */
#include "engine/scene/scenes.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/effects/claim_halo.h"
#include "game/interface/widgets/kit/card.h"
#include "game/interface/widgets/kit/choice_card.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/game_toast.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/interface/widgets/kit/seat_card.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/interface/widgets/motion/sounds.h"
#include "tests/interface/widgets/stage.h"
#include "tools/gallery/interface/widgets/open.h"

namespace {

struct Kit : Stage {
    Kit() { turn_to({400, 800}); }
    // Opens the scene again on each call. A test that needs several widgets side by side keeps the
    // returned node instead of calling this twice.
    Node& screen()
    {
        open("a");
        return *tree.current_scene();
    }
};

}

TEST_F(Kit, EveryComponentHasItsTargetSizeInBothOrientations)
{
    add_theme_preview();
    open("scenes/ui/theme_preview");
    // The page measures its components and writes the results into labels, which takes a few
    // frames. A label still reading "mesure…" would mean that it was checked too early.
    step(8);
    int met = 0;
    for (const Label* label : tree.current_scene()->all<Label>()) {
        // Counts the labels that hold both a target size and the mark for a size that was met. All
        // 24 must be there, so a component dropped from the page fails the test too.
        met += label->text().find(" visé") != std::string::npos && label->text().find("dp · =") != std::string::npos;
        EXPECT_EQ(label->text().find(", écart "), std::string::npos) << label->text();
        EXPECT_NE(label->text(), "mesure…");
    }
    EXPECT_EQ(met, 6 + 2 * 9);

    // The page simulates a landscape screen when this tab is pressed. Leaving the page must
    // restore the portrait orientation of the real one.
    for (Button* tab : tree.current_scene()->all<Button>())
        if (tab->text() == "Paysage 800 x 360")
            tab->press();
    EXPECT_TRUE(Responsive::is_landscape());
    open("a");
    EXPECT_FALSE(Responsive::is_landscape()) << "only that page simulates another screen";
}

TEST_F(Kit, TabsFoldTheirNamesTogether)
{
    // Index 4 is past the end of three tabs, so the last one, 2, is selected.
    auto& tabs = screen().add<SegmentedTabs>(std::vector<std::string>{"Facile", "Moyen", "Difficile"}, 4);
    EXPECT_EQ(tabs.selected(), 2);
    const auto names = [&] {
        std::string all;
        for (const Button* button : tabs.all<Button>())
            all += button->text() + " ";
        return all;
    };
    // Two short names can't stand for three tabs, so they are ignored even though the width of 100
    // is too small for the full ones.
    tabs.set_short_tabs({"F", "M"});
    tabs.set_size({100, 48});
    step();
    EXPECT_EQ(names(), "Facile Moyen Difficile ");
    tabs.set_short_tabs({"F", "M", "D"});
    EXPECT_EQ(names(), "F M D ");
    tabs.set_size({600, 48});
    step();
    EXPECT_EQ(names(), "Facile Moyen Difficile ");

    std::vector<int> chosen;
    tabs.tab_selected.connect([&](int index) { chosen.push_back(index); });
    // Tab 2 is already selected and 0 is pressed twice, so of four presses just the two that
    // change the selection are reported.
    for (int index : {2, 0, 0, 1})
        tabs.all<Button>()[std::size_t(index)]->press();
    EXPECT_EQ(chosen, (std::vector{0, 1}));
    tabs.set_tabs({});
    EXPECT_EQ(tabs.selected(), -1);

    // Nine tabs are far wider than 300, and the last is selected. Its right edge lies within the
    // width only if the row has scrolled to it.
    auto& many = screen().add<SegmentedTabs>(std::vector<std::string>(9, "Plateaux"), 8);
    many.set_size({300, 48});
    step();
    EXPECT_LT(many.all<Button>().back()->interface_rect().end().x, 301) << "the selected tab is visible";

    // These tabs are filled after they joined the screen, and the first must still be selected
    // without a press.
    auto& later = screen().add<SegmentedTabs>();
    later.set_tabs({"Amis", "Groupes"});
    EXPECT_TRUE(later.all<Button>().front()->is_on());
}

TEST_F(Kit, ChoicesAreSideBySideOnlyIfAllFit)
{
    auto& group = screen().add<ChoiceGroup>();
    std::vector<int> chosen;
    group.choice_selected.connect([&](int index) { chosen.push_back(index); });
    for (const char* title : {"Maison", "Classique", "À ton goût"})
        group.add_choice(title, "", "");
    // One unit decides: at 796 the three cards fit beside each other, at 795 they go straight to a
    // single column.
    for (const auto& [width, columns] : {std::pair(796.f, 3), std::pair(795.f, 1)}) {
        group.set_size({width, 100});
        step();
        EXPECT_EQ(group.columns(), columns) << width;
    }
    group.set_choice_disabled(2, true);
    // The second press on card 1 changes nothing and card 2 is disabled, which leaves one report.
    for (int index : {1, 1, 2})
        group.card(index)->press();
    EXPECT_EQ(chosen, std::vector{1});
    EXPECT_TRUE(group.card(1)->is_selected() && !group.card(0)->is_selected());
}

TEST_F(Kit, RowsAndBadgesShowTheSameCount)
{
    auto& row = screen().add<ListRow>("Zoé", "", "18:42");
    auto* badge = row.find<NotificationBadge>("Badge");
    EXPECT_FALSE(badge->is_visible());
    row.set_unread(true);
    // Unread without a number is a plain dot: the badge is visible but has no text.
    EXPECT_TRUE(badge->is_visible() && badge->text().empty());
    // Nine is the last count written out. From ten on the badge says "9+" and grows from 18 to 20
    // to hold it.
    for (const auto& [count, text, diameter] : {std::tuple(9, "9", 18.f), std::tuple(10, "9+", 20.f)}) {
        row.set_badge(count);
        EXPECT_EQ(badge->text(), text);
        EXPECT_EQ(badge->diameter(), diameter);
    }
    // The time on the right is left out on the narrow portrait screen and returns in landscape.
    EXPECT_FALSE(row.find("MetaLabel")->is_visible());
    turn_to({800, 400});
    EXPECT_TRUE(row.find("MetaLabel")->is_visible());
}

TEST_F(Kit, AvatarsShowInitialsUntilThePlayerLeaves)
{
    Node& page = screen();
    auto& row = page.add<ListRow>("Profil");
    auto& seat = page.add<SeatCard>(1);
    // In English a title that gets translated differs from its source text. "Vert" must stay as it
    // is here because it is a player's name, not a caption.
    settings->language_code = "en";
    const auto texts = [](const auto& of) {
        return of.template find<Label>("TitleLabel")->shown_text() + " " + of.avatar().initials();
    };
    const std::string fresh_row = texts(row), fresh_seat = texts(seat);
    row.set_player("panda", "user-7"); // an icon has the same name
    seat.set_player("Vert", "user-7");
    EXPECT_EQ(texts(row), "panda PA");
    EXPECT_EQ(texts(seat), "Vert VE");
    // Once the player is gone, the title must be translated again and the avatar must look as it
    // did at first.
    row.set_row("Profil");
    seat.set_seat(1);
    EXPECT_EQ(texts(row), fresh_row);
    EXPECT_EQ(texts(seat), fresh_seat);
    settings->language_code = "fr";
}

TEST_F(Kit, AFlagAppearsOnceTheCountryIsKnown)
{
    struct Countries : PlayerCountries {
        std::string country_for(const std::string&) override { return country; }
        Icon flag_icon(const std::string& code) override
        {
            return code.empty() ? Icon() : Icon{.paint = [](Canvas&, const Rect&, Color) { }, .name = code};
        }
        std::string country;
    } countries;
    // The service is provided before the row exists, so the row can find it from the start.
    tree.provide_service<PlayerCountries>(countries);
    auto& row = screen().add<ListRow>();
    const auto* flag = row.find<CountryFlag>("Flag");
    row.set_country_code("BE");
    EXPECT_EQ(flag->tooltip(), "BE");
    // Naming a player discards the Belgian flag set above: until the service knows this player's
    // country, showing "BE" would be wrong.
    row.set_player("Zoé", "user-7");
    EXPECT_FALSE(flag->is_visible()) << "the other player's country is not known yet";
    countries.country = "FR";
    // The service would now answer "FR" for anyone, so a row that reacted to another player's
    // signal would show its flag too early.
    countries.country_changed.emit("user-8");
    EXPECT_FALSE(flag->is_visible());
    countries.country_changed.emit("user-7");
    EXPECT_TRUE(flag->is_visible());
    EXPECT_EQ(flag->minimum_size(), Vec2(21, 16));
}

TEST_F(Kit, APanelRaisedWhileItsScreenIsBuiltKeepsItsMargins)
{
    // The panel belongs to no tree yet. Raising it gives it a new box, which must take over the
    // margin of 12 from the override.
    auto built = std::make_unique<PanelBox>("Surface1");
    StyleBox padded;
    padded.margin = Sides::all(12);
    built->override_theme("panel", padded);
    Elevation::apply(*built, "Surface1", 2);
    EXPECT_EQ(built->theme_box("panel").margin, padded.margin);
}

TEST_F(Kit, LockedCardsCannotBePressed)
{
    Node& page = screen();
    auto& card = page.add<Card>("Couronne");
    int presses = 0;
    card.pressed.connect([&] { presses++; });
    card.set_state(Card::LOCKED);
    card.press();
    EXPECT_EQ(presses, 0);
    card.set_state(Card::OWNED);
    card.press();
    EXPECT_EQ(presses, 1);

    auto& track = page.add<ProgressTrack>();
    // Ratios are limited to 0 to 1: 1.4 fills the track and -0.2 empties it.
    for (const auto& [ratio, shown] : {std::pair(1.4, 1.0), std::pair(-0.2, 0.0)}) {
        track.set_ratio(ratio, false);
        EXPECT_EQ(track.value(), shown);
    }
}

TEST_F(Kit, HiddenWidgetsNeedNoFrames)
{
    auto& page = screen().add<Column>();
    page.add<LoadingState>();
    page.add<ProgressTrack>().set_state(ProgressTrack::CLAIMABLE);
    page.add<Button>("Récupérer").add<ClaimHalo>().set_active(true);
    step(5);
    // Each of these widgets may keep an animation going while it is visible, so the tree can't
    // rest. Hiding their common parent must be enough to let it.
    EXPECT_EQ(tree.idle_time(), 0);
    page.hide();
    step(5);
    EXPECT_GT(tree.idle_time(), 1);
    page.show();
    step(5);
    // The halo has to start looping again by itself, without another set_active().
    EXPECT_TRUE(page.all<ClaimHalo>().front()->is_looping());
}

TEST_F(Kit, NoticesMakeRoomForEachOther)
{
    auto& column = screen().add<ToastColumn>();
    // The column holds three notices, so the fourth push dismisses the first. Its reference is
    // still valid just below because no frame has run since.
    auto& first = column.push("1", "");
    for (const char* text : {"2", "3", "4"})
        column.push(text, "info");
    EXPECT_TRUE(first.is_dismissed());
    tree.run_for(1);
    // The three newer notices outlast the first second and are gone two seconds later.
    EXPECT_EQ(column.all<GameToast>().size(), 3u);
    tree.run_for(2);
    EXPECT_TRUE(column.all<GameToast>().empty());
}
