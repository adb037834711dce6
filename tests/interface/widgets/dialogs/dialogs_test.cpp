/*
 * Opens confirm dialogs, a sheet and a pair of side panels, then taps, presses and types around
 * them to see what closes and what is answered. Most tests call ask(), let the animation run with
 * settle(), act on the dialog and settle again. The answer comes back through the coroutine in
 * ask() and lands in `answers`, so that list also shows whether a question was answered twice or
 * not at all. Other tests cover small and notched screens, scrolling and translation.
 */
#include "engine/ui/containers.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/dialogs/exclusive_panel_group.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "tests/interface/widgets/stage.h"

using Answers = std::vector<ConfirmModal::Answer>;

namespace {

struct Dialogs : Stage, Object {
    Dialogs()
    {
        open("a");
        dialog = &tree.current_scene()->add<ConfirmModal>();
    }
    // Runs up to the co_await and returns; the answer is appended when the dialog resolves. Tests
    // drop the returned task and look at `answers` instead. The message is taken by value, so the
    // coroutine keeps its own copy while the question is open.
    Task<> ask(std::string message = "") { answers.push_back(co_await dialog->ask("Sûr ?", message, "Oui", "Non")); }
    PanelBox& panel() { return *dialog->all<PanelBox>().front(); }
    // Forty frames are enough for a dialog to finish opening or closing.
    void settle() { step(40); }

    // A point near the top left corner, beside the panel but still on the screen.
    static constexpr Vec2 OUTSIDE{5, 5};
    ConfirmModal* dialog;
    Answers answers;
};

}

TEST_F(Dialogs, AQuestionGetsOneOfThreeAnswers)
{
    ask();
    settle();
    tap(dialog->primary_button()->center());
    // The dialog is already closing after the first tap, so this one must not replace CONFIRMED
    // with DECLINED.
    tap(dialog->tertiary_button()->center());
    EXPECT_EQ(answers, Answers{}) << "the answer comes once the dialog has closed";
    settle();
    ask("Vraiment ?");
    settle();
    EXPECT_TRUE(dialog->find<Label>("MessageLabel")->is_visible());
    tap(dialog->tertiary_button()->center());
    settle();
    ask();
    settle();
    tap(OUTSIDE);
    settle();
    EXPECT_EQ(answers, (Answers{ConfirmModal::CONFIRMED, ConfirmModal::DECLINED, ConfirmModal::DISMISSED}));
    EXPECT_FALSE(dialog->is_visible());
}

TEST_F(Dialogs, TheSecondTapOfTwoIsIgnored)
{
    ask();
    // After 12 frames the dialog is on its way in and doesn't accept a tap yet. The first tap
    // below therefore changes nothing, and the same tap on the same spot answers once the dialog
    // has settled.
    step(12);
    const Vec2 yes = dialog->primary_button()->center();
    tap(yes);
    settle();
    EXPECT_TRUE(dialog->is_visible());
    tap(yes);
    settle();
    EXPECT_EQ(answers, Answers{ConfirmModal::CONFIRMED});
}

TEST_F(Dialogs, ADialogThatRefusesToCloseStaysVisible)
{
    struct Page : ModalBase {
        // Counts the request and does nothing else, so the page is never told to close. It must
        // then stay fully opaque, not half faded by a closing animation.
        void _dismiss() override { closes++; }
        int closes = 0;
    };
    auto& page = tree.current_scene()->add<Page>();
    page.show();
    settle();
    page.dismiss();
    settle();
    EXPECT_EQ(page.closes, 1);
    EXPECT_EQ(page.opacity(), 1);
}

TEST_F(Dialogs, OnlyAPressBesideThePanelClosesIt)
{
    ask();
    settle();
    // Where the press starts decides, not where it ends: a drag out of the panel keeps the dialog
    // open, a drag from outside into the panel closes it.
    press(panel().center());
    release(OUTSIDE);
    settle();
    EXPECT_TRUE(dialog->is_visible());
    press(OUTSIDE);
    release(panel().center());
    settle();
    EXPECT_FALSE(dialog->is_visible());
}

TEST_F(Dialogs, ATapOnAControlAboveDoesNotCloseIt)
{
    ask();
    // Added to the root after the scene, so it lies above the first dialog. One tap outside both
    // panels must close the upper one and leave the lower one open.
    auto& above = tree.root().add<ConfirmModal>();
    above.ask("Encore ?", "", "Oui");
    settle();
    tap(OUTSIDE);
    settle();
    EXPECT_FALSE(above.is_visible());
    EXPECT_TRUE(dialog->is_visible());
}

TEST_F(Dialogs, ReturnsOneAnswerEvenIfHiddenOrFreedWhileClosing)
{
    ask();
    settle();
    dialog->dismiss();
    step();
    // Hiding cuts the closing animation short, and the answer has to arrive right then. If the end
    // of the animation sent a second one, the count of 2 further down would be 3.
    dialog->hide();
    EXPECT_EQ(answers.size(), 1u);
    settle();
    ask();
    settle();
    tap(OUTSIDE);
    settle();
    EXPECT_EQ(answers.size(), 2u) << "it can be closed again";
    ask();
    settle();
    dialog->dismiss();
    // The dialog is freed while it closes. The coroutine waiting in ask() must still get its
    // answer, or it would stay suspended.
    dialog->queue_free();
    step();
    EXPECT_EQ(answers.size(), 3u);
}

TEST_F(Dialogs, KeysDoNotReachControlsBelow)
{
    auto& below = tree.current_scene()->add<Button>("Quitter");
    int presses = 0;
    below.pressed.connect([&] { presses++; });
    // The button below has the focus before the question appears, so ENTER would press it if the
    // dialog let keys through.
    below.grab_focus();
    ask();
    tree.input().push({.kind = InputEvent::Kind::KEY_DOWN, .key = Key::ENTER});
    tree.input().push({.kind = InputEvent::Kind::KEY_UP, .key = Key::ENTER});
    settle();
    EXPECT_EQ(presses, 0);
    // Blocking the controls below must not stop the dialog's own buttons from taking the focus.
    dialog->primary_button()->grab_focus();
    EXPECT_TRUE(dialog->primary_button()->has_focus());
}

TEST_F(Dialogs, ReducedMotionClosesAtOnce)
{
    settings->reduce_motion_enabled = true;
    ask();
    // There is no settle() in this test: both the opening and the answer have to be complete when
    // the calls return.
    EXPECT_EQ(dialog->opacity(), 1);
    dialog->dismiss();
    EXPECT_EQ(answers, Answers{ConfirmModal::DISMISSED});
}

TEST_F(Dialogs, ThePanelStaysWithinTheScreen)
{
    device.script().is_phone = true;
    device.script().dots_per_inch = 160;
    device.resize({360, 640});
    std::string much;
    for (int i = 0; i < 200; i++)
        much += "Beaucoup de mots. ";
    ask(much);
    settle();
    // The panel leaves 32 of the 360 for the space beside it. Its height stops at 0.8 * 640 = 512,
    // however long the message is.
    EXPECT_EQ(panel().size().x, 328);
    EXPECT_NEAR(panel().size().y, 0.8 * 640, 1);
    const Rect button = dialog->primary_button()->interface_rect();
    EXPECT_GT(button.size.y, 20);
    // The long message must give way to the buttons, which keep their height and stay inside the
    // panel.
    EXPECT_LT(button.end().y, panel().interface_rect().end().y);

    // Captions too long for one row put the buttons below each other, the primary one on top.
    // Short captions bring the row back, with the primary button on the right.
    dialog->set_actions("Une réponse vraiment longue", "Une autre, plus longue encore");
    settle();
    EXPECT_EQ(panel().size().x, 328);
    const auto top = [](Button* of) { return of->interface_rect().position.y; };
    EXPECT_LT(top(dialog->primary_button()), top(dialog->tertiary_button()));
    dialog->set_actions("Oui", "Non");
    settle();
    EXPECT_EQ(top(dialog->primary_button()), top(dialog->tertiary_button()));
    EXPECT_GT(
        dialog->primary_button()->interface_rect().position.x, dialog->tertiary_button()->interface_rect().end().x);
}

TEST_F(Dialogs, AWidePanelStaysClearOfANotchBesideIt)
{
    auto& over_match = tree.root().add<Layer>(1).add<ConfirmModal>();
    // The same check runs for a dialog in the scene and for one in a layer of its own above it.
    for (ConfirmModal* one : {dialog, &over_match}) {
        // The question is asked in portrait, and the screen turns while the dialog is open, so the
        // margins must follow the new safe area.
        turn_to({375, 812});
        one->all<PanelBox>().front()->set_minimum_size({760, 0});
        one->ask("Sûr ?", "", "Oui");
        auto& facts = device.script();
        device.resize({812, 375});
        // The safe area runs from x = 50 to 50 + 712 = 762. A panel 760 wide centred on the 812
        // screen would span 26 to 786 and cross both limits, so it has to become narrower than its
        // minimum size.
        facts.safe_area = {{50, 0}, {712, 354}};
        device.announce();
        settle();
        const Rect place = one->all<PanelBox>().front()->interface_rect();
        EXPECT_GE(place.position.x, 50);
        EXPECT_LE(place.end().x, 762);
        one->hide();
    }
}

TEST_F(Dialogs, TheNextQuestionIsScrolledToItsTop)
{
    std::string much;
    for (int i = 0; i < 300; i++)
        much += "Beaucoup de mots. ";
    auto* scroll = dialog->find<ModalScroll>(ModalBase::SCROLL_NODE);
    for (int i = 0; i < 2; i++) {
        ask(much);
        settle();
        EXPECT_EQ(scroll->offset().y, 0);
        // Leaves the text scrolled down before closing. The second round fails if the next
        // question keeps this offset.
        scroll->set_offset({0, 400});
        dialog->dismiss();
        settle();
    }
}

TEST_F(Dialogs, OnlyContentThatCanBeScrolledIsClipped)
{
    const auto* scroll = dialog->find<ModalScroll>(ModalBase::SCROLL_NODE);
    ask("Court");
    settle();
    // A short message fits, so nothing needs cutting off; the long one below has to be clipped.
    EXPECT_FALSE(scroll->clips());
    dialog->dismiss();
    settle();
    std::string much;
    for (int i = 0; i < 300; i++)
        much += "Beaucoup de mots. ";
    ask(much);
    settle();
    EXPECT_TRUE(scroll->clips());
}

TEST_F(Dialogs, ASheetSlidesUpAndFitsTheScreen)
{
    auto& sheet = tree.current_scene()->add<Sheet>(600);
    int closed = 0;
    sheet.closed.connect([&] { closed++; });
    sheet.open();
    settle();
    const auto* panel = sheet.all<PanelBox>().front();
    // The top edge rests at 288, so the sheet covers the lower 60 % of the 720 high screen.
    EXPECT_NEAR(panel->interface_rect().position.y, 720 * 0.4, 1);
    tap({640, 700});
    settle();
    EXPECT_TRUE(sheet.is_open());
    press(OUTSIDE);
    // The sheet counts as closed from the press on, but it stays visible while it slides away.
    EXPECT_FALSE(sheet.is_open());
    EXPECT_TRUE(sheet.is_visible());
    // Opening it again must cancel the hiding that was under way. The `closed` count of 1 at the
    // end shows that the interrupted closing sent no signal.
    sheet.open();
    settle();
    EXPECT_TRUE(sheet.is_visible()) << "it was opened again while it was closing";
    sheet.close();
    settle();
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(sheet.is_visible());
}

TEST_F(Dialogs, AtMostOneSidePanelIsOpen)
{
    auto& screen = *tree.current_scene();
    auto& group = screen.add<ExclusivePanelGroup>();
    Panel* panels[2];
    Button* toggles[2];
    for (int i = 0; i < 2; i++) {
        panels[i] = &screen.add<Panel>();
        toggles[i] = &screen.add<Button>("Panneau");
        group.add_panel(*panels[i], toggles[i]);
    }
    // Both panels are visible when they are added. The first one becomes the active panel, and
    // adding the second does not replace it.
    EXPECT_EQ(group.active_panel(), panels[0]) << "only one panel can be open";
    const Color own = toggles[1]->theme_box("normal").fill;
    // The panel is shown directly, without going through the group, which must notice it, hide the
    // other panel and colour the right toggle.
    panels[1]->show();
    EXPECT_FALSE(panels[0]->is_visible());
    EXPECT_FALSE(group.is_toggle_active(*toggles[0]));
    EXPECT_NE(toggles[1]->theme_box("normal").fill, own);
    panels[1]->hide();
    EXPECT_EQ(group.open_count(), 0);
    EXPECT_EQ(toggles[1]->theme_box("normal").fill, own);
}

TEST_F(Dialogs, ASidePanelCanBeOpenedOrHiddenWhileItsScreenIsBuilt)
{
    struct Hud : Control {
        explicit Hud(bool is_open)
        {
            // The members below are initialised before this body runs, so the group, the panel and
            // the toggle already exist here. The panel's visibility then changes before the Hud
            // has been handed to its scene.
            group.add_panel(history, &toggle);
            history.set_visible(is_open);
        }
        ExclusivePanelGroup& group = add<ExclusivePanelGroup>();
        Panel& history = add<Panel>();
        IconButton& toggle = add<IconButton>("history");
    };
    for (const bool is_open : {true, false}) {
        auto& hud = tree.current_scene()->add<Hud>(is_open);
        EXPECT_EQ(hud.group.is_toggle_active(hud.toggle), is_open);
        // Whether active or not, the toggle has to keep the size and round corners of an icon
        // button.
        EXPECT_EQ(hud.toggle.minimum_size(), Vec2(48));
        EXPECT_EQ(hud.toggle.theme_box("normal").radii[0], 999);
    }
}

TEST_F(Dialogs, AnotherLanguageAppliesImmediatelyExceptToNames)
{
    auto& text = dialog->content_box()->add<Label>("Annuler");
    auto& name = dialog->content_box()->add<Label>("Annuler");
    name.set_translated(false);
    settings->language_code = "en";
    // No frame runs between the change of language and this check. Going back to French then shows
    // that the label still knows its source text.
    EXPECT_EQ(text.shown_text(), "Cancel");
    EXPECT_EQ(name.shown_text(), "Annuler");
    settings->language_code = "fr";
    EXPECT_EQ(text.shown_text(), "Annuler");
}
