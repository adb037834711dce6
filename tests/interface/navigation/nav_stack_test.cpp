/*
 * Checks the history of screens and what the back button does in each situation. push(), reset()
 * and back() start a change that needs a few frames, so tests call step() before they look at the
 * screen. Until then further requests are dropped, and a failed one must leave history and screen
 * as they were. Later tests cover input during a change, simulated navigation and preloading; the
 * last walks through many screens and compares the resources in use before and after.
 */
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/ui/draw/painter.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/popup_menu.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/match_launcher.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "tests/interface/navigation/navigation_stage.h"
#include "tools/gallery/interface/widgets/open.h"

using Paths = std::vector<std::string>;

namespace {

struct Nav : NavigationStage { };

}

TEST_F(Nav, TheHistoryContainsAScreenAtMostTwiceInARow)
{
    open("a");
    // The first "a" puts one "a" behind the one shown. The next two would make three in a row and
    // are dropped. Then "b" puts the shown "a" into the history as well, which gives a, a.
    for (const char* next : {"a", "a", "a", "b"}) {
        nav->push(next);
        step(3);
    }
    EXPECT_EQ(nav->paths(), (Paths{"a", "a"}));
    EXPECT_EQ(screen(), "b");
    nav->back();
    step(3);
    EXPECT_EQ(screen(), "a");
    EXPECT_EQ(nav->depth(), 1);
}

TEST_F(Nav, AScreenThatCannotOpenChangesNothing)
{
    // Collects the kinds of the notices in one string, so their number can be checked along with
    // their text.
    struct Listener : Notices {
        void notify_local(const std::string&, const std::string&, const std::string& kind) override { kinds += kind; }
        std::string kinds;
    } notices;
    tree.provide_service<Notices>(notices);
    // Three ways to fail: a path that nobody registered, a preparation without a result, and a
    // factory that returns no node.
    scenes::add<Control>("broken", {.prepare = [] { return std::shared_ptr<void>(); }});
    scenes::add("empty", [] { return std::unique_ptr<Node>(); });
    open("a");
    nav->reset("b", {"scenes/ui/main_menu", "a"});
    step(3);
    const Node* shown = tree.current_scene();

    for (const char* path : {"nowhere", "broken", "empty"}) {
        nav->push(path);
        step(4);
        nav->reset(path);
        step(4);
        EXPECT_EQ(nav->paths(), (Paths{"scenes/ui/main_menu", "a"})) << path;
        EXPECT_EQ(tree.current_scene(), shown) << path;
        EXPECT_FALSE(nav->is_loading()) << path;
    }
    // Three paths, each tried with push() and reset(): one notice per attempt, six in all.
    EXPECT_EQ(notices.kinds, "ERRORERRORERRORERRORERRORERROR");
}

TEST_F(Nav, ArgumentsOfAScreenApplyToOneVisit)
{
    // Static, because a local class can't use the automatic variables of the function around it.
    static std::string who, greeting;
    static std::vector<std::string> greetings;
    struct Profile : Control {
        // Takes the greeting away while reading it, but leaves the name. The two parameters thus
        // show the difference on the way back.
        void ready() override { greetings.push_back(who + std::exchange(greeting, "")); }
    };
    // Static values survive a repetition of the test in the same process.
    greetings.clear();
    scenes::add<Profile>("profile", {.parameters = {&who, &greeting}});
    open("a");
    who = "Zoé", greeting = " !";
    nav->push("profile");
    // Overwrites the argument before the first screen is built. The visit must still see "Zoé", so
    // the values have to be taken at the push.
    who = "Max"; // a second tap, while the first change is still running
    nav->push("profile");
    step(3);
    EXPECT_EQ(who, "");
    nav->push("b");
    step(3);
    // Returning builds the screen again with the name of its visit. The greeting was used up the
    // first time and stays empty.
    nav->back();
    step(3);
    // A new visit without arguments must not inherit "Zoé", hence the last, empty entry.
    nav->push("profile");
    step(3);
    EXPECT_EQ(greetings, (std::vector<std::string>{"Zoé !", "Zoé", ""}));
}

TEST_F(Nav, OtherRequestsAreIgnoredWhileAScreenLoads)
{
    open("a");
    nav->push("b");
    nav->push("c");
    nav->back();
    // The history has grown at the push, before "b" is shown, and neither the second push nor
    // back() changes it.
    EXPECT_EQ(nav->paths(), Paths{"a"});
    step(3);
    EXPECT_EQ(screen(), "b");
}

TEST_F(Nav, TheSecondTapOfTwoIsIgnoredByTheNewScreen)
{
    const Vec2 place{600, 400};
    int pressed = 0;
    // Covers the screen with a new button, taps it twice and returns the number of presses; the
    // exchange resets the counter for the next call.
    const auto tap_twice = [&] {
        auto& button = tree.current_scene()->add<Button>("Jouer");
        button.place(anchors::FULL);
        button.pressed.connect([&] { pressed++; });
        step(2);
        tap(place);
        tap(place);
        return std::exchange(pressed, 0);
    };
    open("a");
    // The tap that leads to the new screen. Without it, the following ones wouldn't be repetitions
    // of anything.
    tap(place);
    nav->push("b");
    step(3);
    EXPECT_EQ(tap_twice(), 0);
    // After half a second the same taps are meant for this screen and both count.
    tree.run_for(0.5);
    EXPECT_EQ(tap_twice(), 2);
    nav->back();
    step(3);
    EXPECT_EQ(tap_twice(), 2) << "several steps back can be taken quickly";
}

TEST_F(Nav, AListCanBeDraggedAsSoonAsItAppears)
{
    const Vec2 place{600, 400};
    open("a");
    // The same start as for the ignored second tap: this place was touched just before the screen
    // changed, but a drag there has to work nonetheless.
    tap(place);
    nav->push("b");
    step(3);
    auto& list = tree.current_scene()->add<ScrollView>();
    list.place(anchors::FULL);
    list.add<Control>().set_minimum_size({100, 3000});
    step();
    press(place);
    // Moves in growing distances, as a finger does, up to 60 units from the start. The list must
    // follow by more than half of that.
    for (const float distance : {5.f, 20.f, 60.f})
        tree.input().dispatch({.position = place - Vec2(0, distance), .finger = 0, .is_held = true});
    EXPECT_GT(list.offset().y, 30);
    release(place - Vec2(0, 60));
}

TEST_F(Nav, ResolvesBackInOrder)
{
    using Back = NavStack::Back;
    NavStack::BackState state{.depth = 1, .home = true};
    // Nothing is set: neither a history nor the home tab, so back leads home first.
    EXPECT_EQ(NavStack::resolve({}), Back::HOME_TAB);
    EXPECT_EQ(NavStack::resolve({.home = true}), Back::CONFIRM_EXIT_APP);
    EXPECT_EQ(NavStack::resolve(state), Back::POP);
    // In ascending order of priority: each entry overrides all entries before it.
    const std::pair<bool NavStack::BackState::*, Back> order[] = {
        {&NavStack::BackState::confirm, Back::CONFIRM_LEAVE},
        {&NavStack::BackState::victory, Back::LEAVE_VICTORY},
        {&NavStack::BackState::match, Back::CONFIRM_QUIT_MATCH},
        {&NavStack::BackState::keyboard, Back::HIDE_KEYBOARD},
        {&NavStack::BackState::sheet, Back::CLOSE_SHEET},
        {&NavStack::BackState::popup, Back::CLOSE_POPUP},
        {&NavStack::BackState::popup_holds, Back::HOLD_POPUP},
        {&NavStack::BackState::busy, Back::BUSY},
    };
    for (const auto& [key, action] : order) {
        // Flags are never cleared, so in the last round all eight are set and BUSY still wins.
        state.*key = true;
        EXPECT_EQ(NavStack::resolve(state), action);
    }
}

namespace {

/// A screen that asks the player before it is left.
struct Asking : Control, ConfirmsLeaving {
    // Membership in the group is what makes the navigation ask; leaving it later in the test
    // switches the question off.
    Asking() { join_group(NavStack::CONFIRM_GROUP); }
    void confirm_leave() override { questions++; }
    int questions = 0;
};

}

TEST_F(Nav, BackFirstClosesDialogs)
{
    scenes::add<Asking>("asking");
    open("a");
    nav->push("asking");
    step(3);
    // This local name hides the fixture's screen(), which is why the path is read through
    // this->screen() below.
    auto& screen = static_cast<Asking&>(*tree.current_scene());
    auto& low = screen.add<Sheet>();
    // A sheet in a layer above the scene, to show that the layer decides which sheet closes first.
    auto& high = tree.root().add<Layer>(5).add<Sheet>();
    high.move_to(*high.parent());
    auto& dialog = screen.add<ConfirmModal>();
    low.open();
    high.open();
    dialog.ask("Sûr ?", "", "Oui");
    step(30);

    const auto back = [&] {
        // Takes the way of the device's back button, which looks for dialogs first. The 30 frames
        // let closing animations finish.
        nav->back_requested();
        step(30);
    };
    // Weak, because closing the menu destroys it, while the dialog and the sheets are merely
    // hidden.
    const Weak<PopupMenu> menu(&PopupMenu::open(dialog, {}, {{"Un"}, {"Deux"}}));
    back();
    EXPECT_FALSE(menu);
    EXPECT_TRUE(dialog.is_visible());
    back();
    EXPECT_FALSE(dialog.is_visible());
    EXPECT_TRUE(high.is_open());
    back();
    EXPECT_FALSE(high.is_open()) << "it is in the higher layer";
    EXPECT_TRUE(low.is_open());
    back();
    EXPECT_FALSE(low.is_open());
    back();
    // The screen was asked and decides itself; the navigation has not left it.
    EXPECT_EQ(screen.questions, 1);
    screen.leave_group(NavStack::CONFIRM_GROUP);
    back();
    EXPECT_EQ(this->screen(), "a");
    back();
    // "a" was opened without a history, so back goes to the main menu instead of popping.
    EXPECT_EQ(this->screen(), "scenes/ui/main_menu");
    back();
    EXPECT_TRUE(nav->topmost_popup()) << "the question about quitting is shown";
    // Back answers the question with no: it closes the popup and the app goes on.
    back();
    EXPECT_FALSE(nav->topmost_popup());
    EXPECT_FALSE(device.wants_quit());
}

TEST_F(Nav, TheEscapeKeyClosesDialogsAndSheetsAndLeavesNoScreen)
{
    open("a");
    nav->push("b");
    step(3);
    auto& sheet = tree.current_scene()->add<Sheet>();
    sheet.open();
    auto& dialog = tree.current_scene()->add<ConfirmModal>();
    dialog.ask("Sûr ?", "", "Oui");
    // One key press per round: the first closes the dialog, the second the sheet, and the third
    // finds nothing to close and must not leave "b".
    for (const bool is_sheet_open : {true, false, false}) {
        step(30);
        tree.input().push({.kind = InputEvent::Kind::KEY_DOWN, .key = Key::ESCAPE});
        step(30);
        EXPECT_FALSE(dialog.is_visible());
        EXPECT_EQ(sheet.is_open(), is_sheet_open);
    }
    EXPECT_EQ(screen(), "b");
}

TEST_F(Nav, DuringAMatchBackIsHandledByTheMatch)
{
    scenes::add<Control>("scenes/main");
    open("scenes/main");
    int quits = 0, leaves = 0;
    nav->quit_match_requested.connect([&] { quits++; });
    nav->leave_victory_requested.connect([&] { leaves++; });
    device.back_requested.emit();
    EXPECT_EQ(quits, 1);
    // A victory on show turns the same button into a request to leave, and no second question
    // about quitting is sent.
    tree.current_scene()->add<Control>().join_group(NavStack::VICTORY_GROUP);
    device.back_requested.emit();
    EXPECT_EQ(quits, 1);
    EXPECT_EQ(leaves, 1);
}

TEST_F(Nav, SimulatedNavigationOnlyReportsItsTarget)
{
    scenes::add<Control>("scenes/ui/social/dm_chat_screen", {.name = "Conversation"});
    open("a");
    nav->simulated = true;
    nav->push("scenes/main");
    EXPECT_EQ(screen(), "scenes/main");
    // The real scene is untouched; screen() reports the target alone.
    EXPECT_EQ(scenes::path_of(*tree.current_scene()), "a");
    // The label names the screen that back would lead to, the last one in the given history, and
    // not "x" itself. With an empty history there is no name.
    nav->reset("x", {"scenes/ui/social/dm_chat_screen"});
    EXPECT_EQ(nav->destination_label(), "Conversation");
    nav->reset("x");
    EXPECT_EQ(nav->destination_label(), "");
}

TEST_F(Nav, FrequentScreensArePreloadedInTheMainMenu)
{
    int count = 0;
    const auto make = [&count] {
        count++;
        return std::make_shared<int>();
    };
    scenes::add<Control>("scenes/ui/shop/shop_screen", {.prefetch = 1, .prepare = make});
    // Set before the menu opens, so that the preloading has a display from the start.
    device.script().has_display = true;
    open("scenes/ui/main_menu");
    tree.run_for(1);
    // Preloading waits until the menu has been open for a while: nothing after one second, done
    // after two.
    EXPECT_EQ(count, 0);
    tree.run_for(1);
    EXPECT_EQ(count, 1);
    nav->push("scenes/ui/shop/shop_screen");
    step(2);
    // The push used the preloaded result and prepared nothing again.
    EXPECT_EQ(count, 1);
    // Low memory discards what was preloaded, so the next visit has to prepare it once more.
    device.memory_low.emit();
    nav->push("scenes/ui/shop/shop_screen");
    step(3);
    EXPECT_EQ(count, 2);
}

TEST_F(Nav, NavigatingLeaksNothing)
{
    static constexpr const char* SCREENS[] = {
        "scenes/test/sample", "scenes/test/setup", "scenes/test/dialogs", "scenes/test/effects"};
    add_sample_screen();
    add_setup_sample();
    add_dialog_gallery();
    add_effect_gallery();
    gpu::start_off_screen();
    RenderTarget target({320, 180});
    Painter painter;
    // Draws in every frame, since textures and glyphs would otherwise never be created and
    // couldn't leak.
    tree.drawing.connect([&] {
        gpu::draw_to(&target);
        service<Interface>().draw(painter);
    });
    const auto walk = [&] {
        for (int i = 0; i < 10; i++) {
            // Neighbouring screens always differ, so no push is dropped by the limit on
            // repetitions, and ten steps back end in the main menu again.
            nav->push(SCREENS[i % 4]);
            step(3);
            tree.current_scene()->add<Sheet>().open();
            tree.current_scene()->add<ConfirmModal>().ask("Sûr ?", "", "Oui");
            step(2);
        }
        for (int i = 0; i < 10; i++) {
            nav->back();
            step(3);
        }
    };
    open("scenes/ui/main_menu");
    // Runs once before anything is counted, so that caches filled on a first visit don't look like
    // leaks.
    walk();
    const auto nodes = [&] { return tree.root().all<Node>().size(); };
    // Counts the open file descriptors of the process. The iterator holds one itself, equally in
    // both counts.
    const auto files = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const auto textures = [] { return Texture(1, 1).handle(); }; // the lowest unused name
    const auto nodes_before = nodes();
    const auto tasks_before = TaskFrame::living();
    const auto files_before = files();
    const auto textures_before = textures();
    // 20 walks with 10 screens each: a texture lost per walk would exceed the allowance of 2 many
    // times over.
    for (int i = 0; i < 20; i++)
        walk();
    EXPECT_EQ(nodes(), nodes_before);
    EXPECT_EQ(TaskFrame::living(), tasks_before);
    EXPECT_EQ(files(), files_before);
    EXPECT_LE(textures(), textures_before + 2) << "the glyph textures may have grown";
    step(2);
    // A forgotten animation or timer would keep the tree from resting this long, even if it owned
    // no node.
    EXPECT_GT(tree.idle_time(), 1) << "something is still running";
}
