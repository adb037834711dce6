/*
 * Sends made-up pointer, wheel and key events to small trees of widgets and checks which control
 * reacts and what its signals report. A test builds its controls, calls frame() to give them
 * places, and then aims events at those places. Handlers count presses or append words to a log,
 * so the expected string also fixes the order of the signals. The scroll tests share a fixture
 * with a horizontal strip inside a vertical page. Several handlers hide, free or lay out the page
 * while an event or a layout is still under way.
 */
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/slider.h"
#include "engine/ui/widgets/text_field.h"
#include "tests/engine/ui/screen.h"

using Kind = InputEvent::Kind;

TEST_F(Screen, RotatedWidgetsArePressedWhereTheyAreDrawn)
{
    auto& seat = tree.root().add<Control>();
    seat.set_size({400, 100});
    seat.set_rotation(glm::pi<float>() / 2);
    auto& button = seat.add<Button>("Lancer");
    // With 300 left free, the button covers x 300 to 400 of the seat, so its centre (350, 50) lies
    // 150 to the right of the centre of rotation. The quarter turn puts it 150 below instead, at
    // (200, 200).
    button.place(anchors::FULL, {300, 0, 0, 0});
    button.set_scale(0.5f);
    int presses = 0;
    button.pressed.connect([&] { presses++; });
    frame();
    // The button's parent is rotated about its centre at (200, 50), so its right end is at the bottom.
    EXPECT_NEAR(button.center().x, 200, 1e-3);
    EXPECT_NEAR(button.center().y, 200, 1e-3);
    EXPECT_TRUE(tap({200, 200}));
    // The 100 by 100 button is drawn at half size around its centre, so it covers 175 to 225 on
    // both axes. This point is just inside a corner.
    EXPECT_TRUE(tap({180, 222}));
    EXPECT_FALSE(tap({170, 200})) << "outside, as the button is scaled down";
    EXPECT_FALSE(tap({350, 50})) << "the place without the rotation";
    EXPECT_EQ(presses, 2);
}

TEST_F(Screen, EventsGoToTheTopmostControlFirst)
{
    std::string log;
    auto& layer = tree.root().add<Layer>(3);
    const auto add = [&](Node& parent, std::string name, PointerMode mode) {
        auto& control = parent.add<Control>();
        control.place(anchors::FULL);
        control.set_pointer_mode(mode);
        control.pointed.connect([&log, name](const InputEvent& event) {
            if (event.kind == Kind::PRESS)
                log += name;
        });
    };
    add(layer, "a", PointerMode::IGNORE);
    add(layer, "b", PointerMode::PASS);
    add(tree.root(), "c", PointerMode::PASS);
    add(tree.root(), "d", PointerMode::PASS);
    tree.input().listen(tree.root(), Input::FIRST, [&](const InputEvent&) {
        log += "1";
        return false;
    });
    tree.input().listen(tree.root(), Input::REST, [&](const InputEvent&) {
        log += "3";
        return false;
    });
    frame();
    touch(Kind::PRESS, {5, 5});
    // The FIRST listener comes before the controls and the REST listener after them. The layer's b
    // precedes the controls of the root, and of these the later one, d, comes before c. IGNORE
    // keeps a out, and PASS hands the press on.
    EXPECT_EQ(log, "1bdc3");
    log.clear();
    // A control in STOP mode still gets the press itself but keeps it from the REST listener, so
    // the 3 is gone.
    static_cast<Control&>(tree.root().child(2)).set_pointer_mode(PointerMode::STOP);
    touch(Kind::PRESS, {5, 5});
    EXPECT_EQ(log, "1bdc");
}

TEST_F(Screen, TheReleaseOfAMouseButtonGoesWhereItsPressWent)
{
    auto& button = tree.root().add<Button>("Lancer");
    std::string log;
    tree.input().listen(tree.root(), Input::REST, [&](const InputEvent& event) {
        log += event.kind == Kind::PRESS ? "press " : "release ";
        return true;
    });
    frame();
    const auto click = [&](Kind kind, Vec2 at, PointerButton with) {
        tree.input().dispatch({.kind = kind, .position = at, .button = with});
    };
    // The left press hits no button and reaches the listener, while the right one goes to the
    // button. Each release then follows its own press: the left one is logged although the mouse
    // is over the button, the right one is not.
    click(Kind::PRESS, {700, 500}, PointerButton::LEFT);
    click(Kind::PRESS, button.center(), PointerButton::RIGHT);
    click(Kind::RELEASE, button.center(), PointerButton::LEFT);
    EXPECT_EQ(log, "press release ");
    click(Kind::RELEASE, button.center(), PointerButton::RIGHT);
    EXPECT_EQ(log, "press release ");
}

TEST_F(Screen, AButtonIsPressedThroughItsContent)
{
    auto& card = tree.root().add<Button>();
    auto& row = card.add<PanelBox>().add<Row>();
    auto& title = row.add<Label>("Carte");
    auto& more = row.add<Button>("…");
    std::string log;
    card.pressed.connect([&] { log += "card "; });
    more.pressed.connect([&] { log += "more "; });
    frame();
    tap(title.center());
    tap(more.center());
    // A disabled inner button still swallows the tap, so the card around it is not pressed either.
    // The reverse holds below: a disabled card does not silence the button inside it.
    more.set_disabled(true);
    tap(more.center());
    card.set_disabled(true);
    more.set_disabled(false);
    tap(title.center());
    tap(more.center());
    EXPECT_EQ(log, "card more more ");
}

TEST_F(Screen, APressEndsIfItsButtonMayMeanSomethingElse)
{
    auto& page = tree.root().add<Control>();
    page.place(anchors::FULL);
    auto& button = page.add<Button>("Lancer");
    std::string log;
    button.held.connect([&] { log += "held "; });
    button.released.connect([&] { log += "released "; });
    button.pressed.connect([&] { log += "pressed "; });
    frame();
    touch(Kind::PRESS, button.center());
    // Hiding the page ends the press at once: released follows held, but pressed is missing, and
    // lifting the finger later adds nothing.
    page.hide();
    EXPECT_EQ(log, "held released ");
    page.show();
    touch(Kind::RELEASE, button.center());
    touch(Kind::PRESS, button.center());
    button.set_disabled(true);
    button.set_disabled(false);
    touch(Kind::RELEASE, button.center());
    button.set_disabled(true);
    touch(Kind::PRESS, button.center());
    button.set_disabled(false);
    touch(Kind::RELEASE, button.center());
    EXPECT_EQ(log, "held released held released ");
    log.clear();
    button.set_disabled(false);
    touch(Kind::PRESS, button.center());
    // A new text may give the button another meaning under the finger, so the press is dropped.
    // Going from 10 s to 9 s below changes the digits alone, and there the press still counts.
    button.set_text("Passer dans 10 s");
    touch(Kind::RELEASE, button.center());
    EXPECT_EQ(log, "held released ");
    touch(Kind::PRESS, button.center());
    button.set_text("Passer dans 9 s");
    touch(Kind::RELEASE, button.center());
    EXPECT_EQ(log, "held released held released pressed ") << "only the time has changed";
}

TEST_F(Screen, ATooltipAppearsWhileTheMouseRests)
{
    auto& button = tree.root().add<Button>("Un bouton au texte coupé");
    button.set_cut(true);
    button.place(anchors::TOP_LEFT, {0, 0, 90, 40});
    auto& other = tree.root().add<Button>("Autre");
    other.set_position({200, 0});
    other.set_tooltip("Retour");
    const auto point = [&](Vec2 at) { tree.input().dispatch({.kind = Kind::MOVE, .position = at}); };
    const auto tooltip = [&] {
        const auto labels = interface.all<Label>();
        return labels.empty() ? "" : labels[0]->text();
    };
    frame();
    point({20, 20});
    EXPECT_TRUE(button.is_hovered());
    EXPECT_EQ(device.pointer_shape, PointerShape::HAND);
    tree.run_for(1);
    EXPECT_EQ(tooltip(), button.text());
    point(other.center());
    EXPECT_FALSE(button.is_hovered());
    EXPECT_EQ(tooltip(), "");
    tree.run_for(1);
    EXPECT_EQ(tooltip(), "Retour");
    other.set_tooltip("Accueil");
    EXPECT_EQ(tooltip(), "Accueil") << "an open tooltip is updated";
    tree.input().dispatch({.kind = Kind::LEAVE});
    EXPECT_FALSE(other.is_hovered());
    EXPECT_EQ(tooltip(), "");
    point(other.center());
    point({700, 500});
    EXPECT_EQ(device.pointer_shape, PointerShape::ARROW);
    EXPECT_EQ(tooltip(), "");
}

namespace {

/// A page that scrolls vertically, with a row of buttons that scrolls horizontally.
struct Scrolling : Screen {
    // Each member after the first is created inside an earlier one, so the order of declaration
    // must stay as it is.
    ScrollView& page = tree.root().add<ScrollView>();
    Column& column = page.add<Column>(0);
    ScrollView& strip = column.add<ScrollView>(ScrollView::HORIZONTAL);
    Row& chips = strip.add<Row>(0);
    int presses = 0;

    void SetUp() override
    {
        // The content is 50 + 10 * 100 = 1050 high in a page of 300, so the page can scroll to
        // 750. The strip holds 10 * 100 = 1000 in a width of 400 and can scroll to 600.
        page.set_size({400, 300});
        for (int i = 0; i < 10; i++) {
            auto& chip = chips.add<Button>();
            chip.set_minimum_size({100, 50});
            chip.pressed.connect([this] { presses++; });
        }
        for (int i = 0; i < 10; i++)
            column.add<Control>().set_minimum_size({0, 100});
        frame();
    }
};

}

TEST_F(Scrolling, ADragScrollsTheInnermostPossibleViewAndCancelsThePress)
{
    // The finger stays down. A drag has to cover some distance before the view follows, so 100 to
    // the left scrolls by about 90, and the 40 upwards further below by about 28.
    drag({150, 20}, {50, 25}, false);
    EXPECT_NEAR(strip.offset().x, 90, 1);
    EXPECT_EQ(page.offset().y, 0);
    touch(Kind::RELEASE, {50, 25});
    EXPECT_TRUE(strip.is_gliding());
    const float thrown = strip.offset().x;
    tree.run_for(0.1);
    EXPECT_GT(strip.offset().x, thrown);
    tap({150, 20});
    EXPECT_FALSE(strip.is_gliding()) << "a touch stops the movement";
    EXPECT_EQ(presses, 0);
    drag({150, 20}, {50, 25});
    tree.run_for(5);
    EXPECT_FALSE(strip.is_gliding());
    EXPECT_GT(strip.offset().x, 150);
    EXPECT_EQ(tree.idle_time(), 3600);

    drag({150, 45}, {150, 5}, false);
    EXPECT_NEAR(page.offset().y, 28, 1);
    EXPECT_EQ(presses, 0);
    tree.run_for(0.3);
    touch(Kind::RELEASE, {150, 5});
    EXPECT_FALSE(page.is_gliding()) << "the finger rested before it was lifted";
    // The page has moved by 28, so the strip, 50 high, still reaches down to 22 and the tap hits a
    // chip.
    tap({150, 5});
    EXPECT_EQ(presses, 1);
}

TEST_F(Scrolling, APageCanBeFreedWhileItIsDragged)
{
    drag({150, 20}, {50, 25}, false);
    // The strip goes away with the drag still in progress, so the move and the release that follow
    // find their target gone.
    strip.queue_free();
    touch(Kind::MOVE, {40, 25});
    touch(Kind::RELEASE, {40, 25});
    page.scrolled.connect([this] { page.queue_free(); });
    drag({150, 200}, {150, 100});
    frame();
    EXPECT_TRUE(tree.root().all<ScrollView>().empty());
}

TEST_F(Scrolling, TheRangeIsUpdatedBeforeTheOffset)
{
    std::string log;
    // The handler can reach the new end only if the range is already up to date: 200 more content
    // makes 1250, and the largest offset rises from 750 to 950.
    page.range_changed.connect([&] {
        log += "range ";
        page.set_offset(page.largest_offset());
    });
    page.scrolled.connect([&] { log += "scrolled "; });
    column.add<Control>().set_minimum_size({0, 200});
    frame();
    EXPECT_EQ(log, "range scrolled ");
    EXPECT_EQ(page.offset().y, 1250 - 300);
    // Child 0 is the strip and 1 to 10 are the fillers, so 11 is the new control. It starts at 50
    // + 1000 = 1050 in the content, and with an offset of 950 it ends at 1250 - 950 = 300.
    const Control& last = static_cast<Control&>(column.child(11));
    EXPECT_EQ(page.place_in_content(last).y, 1050);
    EXPECT_EQ(last.interface_rect().end().y, 300);
    page.reveal(chips);
    EXPECT_EQ(page.offset().y, 0);
}

namespace {

struct Counted : Control {
    static inline int drawings = 0;
    void draw(Canvas&) override { drawings++; }
};

}

TEST_F(Scrolling, ScrollingNeedsNoRedraw)
{
    for (int i = 0; i < 20; i++)
        column.add<Counted>().set_minimum_size({0, 30});
    frame();
    Counted::drawings = 0;
    interface.record();
    // All 20 lie below the visible 300 and are recorded nevertheless. Scrolling, rotation and
    // opacity then reuse these recordings, and queue_redraw() renews that of a single control.
    EXPECT_EQ(Counted::drawings, 20);
    page.set_offset({0, 300});
    column.set_rotation(1);
    column.set_opacity(0.5f);
    frame();
    interface.record();
    EXPECT_EQ(Counted::drawings, 20);
    static_cast<Control&>(column.child(15)).queue_redraw();
    interface.record();
    EXPECT_EQ(Counted::drawings, 21);
}

TEST_F(Scrolling, AControlCanBeRevealedRightAfterItWasAdded)
{
    auto& news = column.add<Control>();
    news.set_minimum_size({0, 50});
    // The new control has no place yet, so the request has to last until the layout. It then lies
    // at 1050 to 1100, and an offset of 800 brings its end to the bottom edge at 300.
    page.reveal(news);
    frame();
    EXPECT_EQ(news.interface_rect().end().y, 300);
}

TEST_F(Scrolling, TheWheelMovesTheViewUnderIt)
{
    const auto turn = [&](float y) {
        return tree.input().dispatch({.kind = Kind::WHEEL, .position = {200, 200}, .relative = {0, y}});
    };
    // A positive turn scrolls up. At the top there is nothing left to scroll, so the event counts
    // as unused and dispatch() returns false.
    EXPECT_FALSE(turn(1)) << "the page is already at the top";
    EXPECT_TRUE(turn(-1));
    tree.run_for(1);
    EXPECT_NEAR(page.offset().y, 90, 1);
}

TEST_F(Screen, ASecondFingerPressesNothing)
{
    auto& button = tree.root().add<Button>("Jouer");
    int presses = 0;
    button.pressed.connect([&] { presses++; });
    frame();
    touch(Kind::PRESS, {5, 5});
    EXPECT_FALSE(tree.input().dispatch({.kind = Kind::PRESS, .position = {5, 5}, .finger = 1}));
    EXPECT_FALSE(tree.input().dispatch({.kind = Kind::RELEASE, .position = {5, 5}, .finger = 1}));
    EXPECT_TRUE(button.is_held());
    touch(Kind::RELEASE, {5, 5});
    EXPECT_EQ(presses, 1);
}

TEST_F(Screen, AControlThatDisappearsUnderTheFingerIsNotPressed)
{
    auto& row = tree.root().add<Row>();
    auto& button = row.add<Button>("Lancer");
    auto& slider = row.add<Slider>();
    int presses = 0;
    button.pressed.connect([&] { presses++; });
    frame();
    touch(Kind::PRESS, button.center());
    button.hide();
    touch(Kind::RELEASE, button.center());
    EXPECT_EQ(presses, 0);
    EXPECT_FALSE(button.is_held());

    // Hiding the button moves the slider in the row, so the slider needs a new place before its
    // centre is used.
    frame();
    touch(Kind::PRESS, slider.center());
    slider.set_disabled(true);
    touch(Kind::RELEASE, slider.center());
    slider.set_disabled(false);
    tree.input().dispatch({.kind = Kind::MOVE, .position = slider.interface_rect().end() - 1.0f});
    EXPECT_EQ(slider.value(), 0) << "moving the mouse without pressing changes nothing";
}

TEST_F(Screen, SettersAreSilentAndGroupsHaveAtMostOneSelection)
{
    auto& row = tree.root().add<Row>();
    const auto group = std::make_shared<ButtonGroup>();
    std::string log;
    std::vector<Button*> buttons;
    for (int i = 0; i < 3; i++) {
        auto& button = row.add<Button>("Choix");
        button.set_group(group);
        button.toggled.connect([&log, i](bool on) { log += std::to_string(i) + (on ? "+" : "-"); });
        buttons.push_back(&button);
    }
    auto& slider = row.add<Slider>(0, 10, 1);
    slider.changed.connect([&](double value) { log += "s" + std::to_string(int(value)); });
    frame();
    buttons[1]->set_on(true);
    buttons[0]->set_on(true);
    slider.set_value(3.2);
    EXPECT_EQ(log, "");
    EXPECT_EQ(slider.value(), 3);
    EXPECT_EQ(group->chosen(), buttons[0]);
    // The first tap reports the button that goes off before the one that goes on. The second hits
    // the button that is already on and changes nothing, so the group keeps its choice.
    tap(buttons[2]->center());
    tap(buttons[2]->center());
    EXPECT_EQ(log, "0-2+");
    tap(slider.interface_rect().end() - 1.0f);
    EXPECT_EQ(log, "0-2+s10");
}

TEST_F(Screen, KeysMoveTheFocusThroughReachableControls)
{
    auto& column = tree.root().add<Column>();
    int presses = 0;
    for (int i = 0; i < 3; i++)
        column.add<Button>("Bouton").pressed.connect([&] { presses++; });
    frame();
    key(Key::TAB);
    key(Key::DOWN);
    EXPECT_EQ(interface.focused(), &column.child(1));
    EXPECT_TRUE(interface.shows_focus());
    key(Key::ENTER);
    EXPECT_EQ(presses, 1);
    key(Key::DOWN);
    // The focus is on the last button by now. Tab goes round to the start, skips button 0 and
    // lands on button 1.
    static_cast<Control&>(column.child(0)).set_visual_offset({-1000, 0});
    key(Key::TAB);
    EXPECT_EQ(interface.focused(), &column.child(1)) << "the first control is outside the screen";
    column.child(1).queue_free();
    EXPECT_EQ(interface.focused(), nullptr);
    EXPECT_FALSE(key(Key::ENTER));
}

TEST_F(Screen, KeysScrollToTheEndOfAPageBeforeLeavingIt)
{
    auto& page = tree.root().add<ScrollView>();
    page.set_size({200, 100});
    auto& column = page.add<Column>();
    for (int i = 0; i < 10; i++)
        column.add<Button>("Bouton");
    auto& below = tree.root().add<Button>("Envoyer");
    // This button sits right under the page, so on the screen it is closer than rows that are
    // scrolled out of sight. The keys must still go through those rows first.
    below.set_position({0, 101});
    frame();
    key(Key::TAB);
    for (int i = 1; i < 10; i++) {
        key(Key::DOWN);
        EXPECT_EQ(interface.focused(), &column.child(i));
        EXPECT_TRUE(page.rect().contains(interface.focused()->center()));
    }
    key(Key::DOWN);
    EXPECT_EQ(interface.focused(), &below);
}

TEST_F(Screen, TweensDoNotAffectTheLayout)
{
    auto& row = tree.root().add<Row>(0);
    auto& first = row.add<Button>("A");
    auto& second = row.add<Button>("B");
    frame();
    const Rect before = second.rect();
    // These three change how the control is shown but not the space that the row gives it. The
    // scale appears in interface_rect() and not in size().
    tween(first).opacity(0).scale(2).offset({30, 0}).over(0.5);
    tree.run_for(0.6);
    EXPECT_EQ(first.opacity(), 0);
    EXPECT_EQ(first.scale(), Vec2(2));
    EXPECT_EQ(second.rect(), before);
    EXPECT_EQ(first.interface_rect().size, first.size() * 2.0f);
}

TEST_F(Screen, HandlersMayCloseThePageAtAnyMoment)
{
    auto& hidden = tree.root().add<TextField>();
    hidden.grab_focus();
    // Connected after the focus was taken, so it first runs inside hide(), which takes the focus
    // away.
    hidden.focus_changed.connect([&] { hidden.queue_free(); });
    hidden.hide();

    auto& pressed = tree.root().add<TextField>();
    pressed.set_size({200, 40});
    frame();
    pressed.focus_changed.connect([&] { pressed.queue_free(); });
    tree.input().dispatch({.kind = Kind::PRESS, .position = {50, 20}, .button = PointerButton::RIGHT});

    auto& view = tree.root().add<ScrollView>();
    view.set_size({200, 400});
    // Making row 2 frees the view and with it the list that is asking for the row, so the list has
    // to cope with that halfway through its work. A control is returned even then.
    auto& list = view.add<LongList>([&](int row) {
        if (row == 2)
            view.queue_free();
        return std::make_unique<Control>();
    });
    list.reset(5);
    frame();
    EXPECT_EQ(interface.top_controls().size(), 0u);
}

TEST_F(Screen, AControlThatEntersCanHaveThePageLaidOut)
{
    auto column = std::make_unique<Column>();
    // The references to the page and its button stay valid after the move below, as only the
    // ownership changes hands.
    auto& page = *column;
    auto& button = page.add<ScrollView>().add<Button>("Jouer");
    page.place(anchors::FULL);
    page.entered.connect([&] { interface.lay_out(); });
    tree.root().add_child(std::move(column));
    frame();
    EXPECT_EQ(button.size().x, 800);
}
