#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/bottom_nav_bar.h"
#include "game/interface/navigation/nav_badges.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/motion/sounds.h"
#include "tests/interface/navigation/navigation_stage.h"

namespace {

// Starts in a narrow portrait window, where the top bar puts the wallet in a row of its own.
struct Bars : NavigationStage {
    Bars()
    {
        open("a");
        turn_to({400, 800});
    }
};

}

TEST_F(Bars, TheTopBarGrowsForNotchAndWallet)
{
    scenes::add(TopBar::WALLET_SCENE, [] {
        auto wallet = std::make_unique<Control>();
        // The fractional height is deliberate: the bar must round 33.5 up to 34.
        wallet->set_minimum_size({120, 33.5f});
        return wallet;
    });
    auto& bar = tree.current_scene()->add<TopBar>("Boutique");
    turn_to({400, 800}, 24);
    EXPECT_EQ(bar.size().y, 96);
    // height() leaves out the 24 of the notch, while the size on screen includes them: 24 + 72 =
    // 96.
    EXPECT_EQ(bar.height(), 72);

    bar.set_show_wallet(true);
    step();
    // The wallet's own row adds its rounded height and a gap of 8.
    EXPECT_EQ(bar.height(), 72 + 34 + 8);
    EXPECT_EQ(bar.size().y, 24 + 72 + 34 + 8);
    turn_to({800, 400});
    EXPECT_EQ(bar.height(), 64);
    // In landscape the wallet shares the row of the title and adds no height.
    EXPECT_EQ(bar.wallet()->parent(), bar.at("Margin/Row"));
    // wallet() is empty at once, but the node goes later; the weak reference shows that it was
    // destroyed and not merely taken out of the bar.
    const Weak<Control> wallet(bar.wallet());
    bar.set_show_wallet(false);
    EXPECT_EQ(bar.wallet(), nullptr);
    step();
    EXPECT_FALSE(wallet);
}

TEST_F(Bars, ContentStaysBelowTheBarAfterRotations)
{
    scenes::add(TopBar::WALLET_SCENE, [] {
        auto wallet = std::make_unique<Control>();
        wallet->set_minimum_size({120, 48});
        return wallet;
    });
    struct Shop : Control {
        Shop()
        {
            place(anchors::FULL);
            frame.place(anchors::FULL);
            bar.set_show_wallet(true);
            ScreenFrame::apply(&frame, &bar);
        }
        // Children are added by the member initialisers in this order, before the constructor body
        // runs, so the body can already connect the frame and the bar.
        Margin& frame = add<Margin>();
        Control& first = frame.add<Control>();
        TopBar& bar = add<TopBar>("Boutique");
    };
    // Begins in landscape, so that the first turn moves the wallet into its own row and makes the
    // bar taller after the frame was set up.
    turn_to({800, 400});
    auto& shop = tree.current_scene()->add<Shop>();
    // Measured between the laid-out rectangles, so it fails if either the bar or the margin lags
    // behind.
    const auto gap = [&] { return shop.first.interface_rect().position.y - shop.bar.interface_rect().end().y; };
    for (const Vec2 window : {Vec2(400, 800), Vec2(800, 400), Vec2(400, 800)}) {
        turn_to(window);
        EXPECT_EQ(gap(), 16) << window.x;
    }
    // The bar now grows without any change of the window, and the content must follow all the
    // same.
    shop.bar.wallet()->set_minimum_size({120, 60});
    step();
    EXPECT_EQ(gap(), 16) << "the wallet has grown";
}

TEST_F(Bars, TheNarrowestPhonesAlwaysHaveTheSmallestGaps)
{
    turn_to({320, 568});
    const auto& bar = tree.current_scene()->add<TopBar>("Boutique");
    // Turns away and back: the narrow gap has to be chosen anew, not merely kept from the bar's
    // creation.
    for (const Vec2 window : {Vec2(568, 320), Vec2(320, 568)})
        turn_to(window);
    EXPECT_EQ(bar.find<Row>("Row")->gap(), DisplayMetrics::NARROW_BAR_SEPARATION);
}

TEST_F(Bars, TheTopBarGetsABackgroundOnceContentScrollsUnderIt)
{
    auto& view = tree.current_scene()->add<ScrollView>();
    view.place(anchors::FULL);
    auto& frame = view.add<Margin>();
    // Taller than the window, since there would be nothing to scroll otherwise.
    frame.add<Control>().set_minimum_size({0, 2000});
    auto& bar = tree.current_scene()->add<TopBar>("Boutique");
    ScreenFrame::apply(&frame, &bar);
    step();
    EXPECT_EQ(bar.find<Control>("Surface")->opacity(), 0);
    view.set_offset({0, 40});
    step();
    EXPECT_EQ(bar.find<Control>("Surface")->opacity(), 1);
}

TEST_F(Bars, TheBackButtonLosesItsTextBeforeTheTitleIsCut)
{
    turn_to({360, 800});
    auto& bar = tree.current_scene()->add<TopBar>("Boutique");
    bar.set_back_label("Éditeur de club");
    step();
    const auto* button = bar.at<Button>("Margin/Row/BackButton");
    EXPECT_EQ(button->text(), "Éditeur de club");
    // The button's text gives way to the icon: title, text and action no longer fit into 360
    // together.
    bar.add_action(std::make_unique<IconButton>("settings"));
    step();
    EXPECT_EQ(button->text(), "");
    // No frame is run between the change of language and the check, so the bar must measure again
    // as soon as its title is translated.
    settings->language_code = "en";
    EXPECT_EQ(button->text(), "Éditeur de club") << "\"Shop\" is shorter";
    settings->language_code = "fr";
    EXPECT_EQ(button->text(), "");
    turn_to({700, 800});
    EXPECT_EQ(button->text(), "Éditeur de club");
    bar.set_title("Contre l'ordinateur");
    // A long title in the narrowest window: hiding the button's text is not enough here, and the
    // title must shrink as well.
    turn_to({320, 568});
    const auto& title = *bar.find<Label>("TitleLabel");
    EXPECT_LE(title.natural_width(), title.size().x) << "without the text, a smaller title fits";
}

TEST_F(Bars, TheBackButtonNavigatesUnlessAutoBackIsOff)
{
    open("a");
    nav->push("b");
    tree.run_for(0.2);
    auto& bar = tree.current_scene()->add<TopBar>("Profil");
    // The signal is still sent without automatic navigation, so a screen can handle the button
    // itself; that is why both presses count in the end.
    bar.set_auto_back(false);
    int presses = 0;
    bar.back_pressed.connect([&] { presses++; });
    auto* button = bar.at<Button>("Margin/Row/BackButton");
    button->press();
    tree.run_for(0.2);
    EXPECT_EQ(screen(), "b");
    bar.set_auto_back(true);
    button->press();
    tree.run_for(0.2);
    EXPECT_EQ(screen(), "a");
    EXPECT_EQ(presses, 2);
}

TEST_F(Bars, NewFriendRequestsPlayOneSoundAndUpdateTheBadge)
{
    struct Requests : WaitingFriendRequests {
        int count() const override { return waiting; }
        int waiting = 0;
    } requests;
    struct Ear : Sounds {
        void play_sfx(std::string_view, double) override { heard++; }
        int heard = 0;
    } ear;
    // Provided before the bar exists, since the bar reads the count when it is built.
    tree.provide_service<WaitingFriendRequests>(requests);
    tree.provide_service<Sounds>(ear);
    open("a");
    auto& bar = tree.current_scene()->add<BottomNavBar>(BottomNavBar::SOCIAL);
    auto* badge = bar.find<NotificationBadge>("SocialBadge");
    EXPECT_FALSE(badge->is_visible());
    requests.waiting = 2;
    requests.changed.emit();
    EXPECT_EQ(badge->text(), "2");
    EXPECT_EQ(NavBadges::friend_requests_count(), 2);
    // From 0 to 2 is a rise and makes a sound; the fall to 0 below must stay silent.
    EXPECT_EQ(ear.heard, 1);
    requests.waiting = 0;
    requests.changed.emit();
    EXPECT_FALSE(badge->is_visible());
    EXPECT_EQ(ear.heard, 1);

    const auto* button = bar.find<Button>("SocialButton");
    for (const auto& [width, name] : {std::pair(280.f, ""), std::pair(400.f, "Social")}) {
        // The badge is hidden at 0, so it needs a count again before its position means anything.
        requests.waiting = 3;
        requests.changed.emit();
        turn_to({width, 700});
        EXPECT_EQ(button->text(), name);
        EXPECT_LT(badge->interface_rect().end().x, width) << "the badge stays at its icon";
    }

    // With the target registered, the press could really open it. Staying on "a" therefore shows
    // that the button declined, not that the scene was unknown.
    scenes::add<Control>(BottomNavBar::TARGET_SCENE[BottomNavBar::SOCIAL]);
    bar.find<Button>("SocialButton")->press();
    tree.run_for(0.2);
    EXPECT_EQ(screen(), "a") << "the button of the current tab does nothing";
    EXPECT_EQ(bar.size().y, 64);
}
