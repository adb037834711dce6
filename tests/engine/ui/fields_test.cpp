/*
 * Operates text fields, number fields, drop-down lists, labels and nested interfaces as a player
 * would, with taps, keys and typed text, and checks contents, focus and reported signals. Screen
 * supplies the tree, the device and these inputs; Writing adds a focused text field and a log of
 * its changes. Sizes and positions follow from a layout, so most tests call frame() before they
 * tap or measure.
 */
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/interface_view.h"
#include "engine/ui/widgets/number_field.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/text_field.h"
#include "tests/engine/ui/screen.h"
#include <set>

namespace {

struct Writing : Screen {
    TextField& field = tree.root().add<TextField>("Ton pseudo");
    std::string log;

    void SetUp() override
    {
        field.set_size({300, 0});
        field.changed.connect([this](const std::string& text) { log += "[" + text + "]"; });
        // The layout gives the field its height first, so that the tap hits its centre and gives
        // it the focus.
        frame();
        tap(field.center());
    }
    void expect(std::string_view text, int caret)
    {
        EXPECT_EQ(field.text(), text);
        EXPECT_EQ(field.caret(), caret);
    }
};

}

TEST_F(Writing, TheCaretMovesByVisibleCharacters)
{
    EXPECT_TRUE(device.takes_text);
    // Seven visible characters: Z, o, é, an astronaut, a flag, an e with a separate accent and an
    // exclamation mark. Several of them consist of more than one code point, but the caret counts
    // each as one.
    type("Zoé👩🏽‍🚀🇫🇷e\u0301!");
    expect("Zoé👩🏽‍🚀🇫🇷e\u0301!", 7);
    // Two steps left put the caret at 5, behind the flag. The two deletions then remove the flag
    // and the astronaut, each as a whole.
    key(Key::LEFT);
    key(Key::LEFT);
    key(Key::BACKSPACE);
    key(Key::BACKSPACE);
    expect("Zoée\u0301!", 3);
    key(Key::DELETE);
    expect("Zoé!", 3);
    key(Key::HOME, true);
    EXPECT_EQ(field.selected_text(), "Zoé");
    type("Léa");
    expect("Léa!", 3);
    // One undo reverts both the typing and the deletion of the selected text, and it puts the
    // caret back to 0, where the selection had left it.
    key(Key::Z, false, true);
    expect("Zoé!", 0);
    key(Key::Y, false, true);
    expect("Léa!", 3);
    EXPECT_FALSE(key(Key::ESCAPE));
}

TEST_F(Writing, ClipboardLimitsAndMasks)
{
    field.set_most_characters(6);
    // A line break or tab becomes one space, and "\r\n" is one break too. The result is then cut
    // to six characters, from "deux lignes" to "deux l".
    for (const char* lines : {"deux\nlignes", "deux\r\nlignes", "deux\tlignes"}) {
        field.set_text("");
        device.clipboard_text = lines;
        key(Key::V, false, true);
        expect("deux l", 6);
    }
    type("👍🏽");
    expect("deux l", 6);
    key(Key::BACKSPACE);
    type("👍🏽");
    expect("deux ", 5); // an emoji is deleted together with its skin tone
    key(Key::A, false, true);
    key(Key::X, false, true);
    EXPECT_EQ(device.clipboard_text, "deux ");
    expect("", 0);
    field.set_text("deux");
    field.select_all();
    // Pasting nothing must not delete the selection.
    device.clipboard_text = ""; // for example if it holds a picture
    key(Key::V, false, true);
    EXPECT_EQ(field.selected_text(), "deux");
    device.clipboard_text = "deux ";
    field.set_text("secret");
    // A masked text cannot be copied, so the clipboard still holds "deux " afterwards. The mask
    // shows one sign per character.
    field.set_masked(true);
    field.select_all();
    key(Key::C, false, true);
    EXPECT_EQ(device.clipboard_text, "deux ");
    EXPECT_EQ(field.layout().character_count(), 6);
}

TEST_F(Writing, InputMethodsConsumeEnterAndSettersAreSilent)
{
    int sent = 0;
    field.submitted.connect([&] { sent++; });
    // Text that is still being composed is shown by the field but is not part of text(). Enter
    // then belongs to the input method: the field consumes it without submitting.
    tree.input().dispatch({.kind = InputEvent::Kind::COMPOSITION, .text = "ni"});
    EXPECT_TRUE(field.is_composing());
    EXPECT_EQ(field.text(), "");
    EXPECT_TRUE(key(Key::ENTER));
    EXPECT_EQ(sent, 0);
    type("你");
    expect("你", 1);
    key(Key::ENTER);
    EXPECT_EQ(sent, 1);
    log.clear();
    // Changes the text from within the signal. set_text() does not emit changed, so there is no
    // endless loop, and the log gets one entry, with the lower case letter as typed. The caret
    // stays behind the letter.
    field.changed.connect([this](const std::string& text) { field.set_text(upper(text)); });
    type("a");
    expect("你A", 2);
    EXPECT_EQ(log, "[你a]");
    tap({700, 500});
    EXPECT_FALSE(field.has_focus()) << "a tap outside the field ends the input";
    EXPECT_FALSE(device.takes_text);
}

TEST_F(Writing, ADoubleClickSelectsOneWord)
{
    field.set_text("Zoé et Léa");
    std::set<std::string> selected;
    // Double-clicks at every unit across the text, including the spaces, where a neighbouring word
    // is expected rather than nothing.
    for (float x = 14; x < 12 + field.layout().size().x; x++) {
        InputEvent event{.kind = InputEvent::Kind::PRESS, .position = {x, 20}, .button = PointerButton::LEFT};
        event.is_double = true;
        tree.input().dispatch(event);
        // Moving with the button held would normally select by dragging; by one unit it must not
        // shrink the selected word.
        tree.input().dispatch({.kind = InputEvent::Kind::MOVE,
            .position = event.position + Vec2(1, 0),
            .button = PointerButton::LEFT,
            .is_held = true}); // few hands are completely still
        selected.insert(field.selected_text());
        event.kind = InputEvent::Kind::RELEASE;
        tree.input().dispatch(event);
    }
    EXPECT_EQ(selected, (std::set<std::string>{"Zoé", "et", "Léa"}));
}

TEST_F(Screen, AFieldFilledBeforeItsLayoutShowsItsText)
{
    for (const char* text : {"Partie du mardi", ""}) {
        auto& field = tree.root().add<TextField>("Nom de la sauvegarde");
        // Text, focus and selection are all set while the field has no size yet. The scroll
        // position must be right after the first layout nevertheless.
        field.set_text(text);
        field.grab_focus();
        field.select_all();
        field.set_size({300, 0});
        frame();
        tap(field.position() + Vec2(13, 20));
        EXPECT_EQ(field.caret(), 0) << "the first letter is at the left edge";
        field.set_text("Une partie dont le nom est bien trop long pour ce petit champ");
        // 99 is beyond the end of the text, so the caret goes behind the last character.
        field.set_caret(99);
        field.set_size({200, 0});
        frame();
        tap(field.position() + Vec2(187, 20));
        EXPECT_EQ(field.caret(), field.layout().character_count()) << "the text scrolls so that the caret is visible";
        // Otherwise this field would remain on the screen during the next round.
        field.hide();
    }
}

TEST_F(Screen, TheClearButtonOfAFieldCanBeTouched)
{
    auto& field = tree.root().add<TextField>();
    field.set_clear_button(true);
    field.set_position({100, 100});
    field.set_size({300, 0});
    frame();
    const Vec2 cross = field.position() + Vec2(300 - 24, field.size().y / 2);
    // The cross is 24 units from the right edge, and a touch up to 23 units away in each direction
    // still counts, even where that is beyond its drawing.
    for (const Vec2 beside : {Vec2(-23, 0), Vec2(23, 0), Vec2(0, -23), Vec2(0, 23)}) {
        field.set_text("Éloïse");
        tap(cross + beside);
        EXPECT_EQ(field.text(), "") << beside.x << ", " << beside.y;
    }
    field.set_text(std::string(99, 'a'));
    tap(cross - Vec2(28, 0));
    EXPECT_EQ(field.text().size(), 99u) << "the last 28 units belong to the button that clears the text";
}

TEST_F(Screen, ANumberChangesWhileItIsTyped)
{
    auto& number = tree.root().add<NumberField>(0, 100);
    auto& done = tree.root().add<Button>("Valider");
    done.set_position({0, 300});
    std::string log;
    number.changed.connect([&](int value) { log += "n" + std::to_string(value) + " "; });
    done.pressed.connect([&] { log += "ok "; });
    frame();
    auto& text = *number.all<TextField>().front();
    // Selects the old digits first, so that the typed ones replace them.
    const auto write = [&](const std::string& digits) {
        tap(text.center());
        text.select_all();
        type(digits);
    };
    write("25");
    EXPECT_EQ(number.value(), 25);
    // value() follows the typing at once, but the signal waits until the input ends, here when
    // another button is tapped. It must come before that button's own signal, so that its handler
    // sees the new number.
    EXPECT_EQ(log, "");
    tap(done.center());
    EXPECT_EQ(log, "n25 ok ");
    write("300");
    // 300 is limited to 100 when the field loses the focus, and the button cannot raise it
    // further, so the log gets a single n100.
    tap(number.all<Button>().back()->center());
    EXPECT_EQ(number.value(), 100);
    write("x");
    tap({700, 500});
    EXPECT_EQ(text.text(), "100") << "invalid numbers are replaced by the last valid one";
    write("7");
    key(Key::ENTER);
    EXPECT_EQ(log, "n25 ok n100 n7 ");
}

TEST_F(Screen, AnAreaGrowsWithItsLines)
{
    auto& area = tree.root().add<TextArea>();
    area.set_size({200, 0});
    area.set_lines(1, 3);
    frame();
    const float one = area.size().y;
    area.grab_focus();
    type("a\nb");
    frame();
    EXPECT_NEAR(area.size().y, one + area.line_height(), 1);
    key(Key::UP);
    // The caret was behind "b" at 3. One line up, in the same column, it is behind "a" at 1.
    EXPECT_EQ(area.caret(), 1);
    // Three more breaks make five lines, but the height stops at the three allowed by set_lines().
    type("\n\n\n");
    frame();
    EXPECT_NEAR(area.size().y, one + 2 * area.line_height(), 1);
}

TEST_F(Screen, ADropDownListOpensOnTopAndReportsThePlayersChoice)
{
    auto& list = tree.root().add<DropDown>();
    auto& number = tree.root().add<NumberField>(-1, 6);
    number.set_position({0, 300});
    list.set_items({{"Facile", 10}, {"Normal", 20}, {"Difficile", 30}});
    std::string log;
    list.changed.connect([&](int id) { log += std::to_string(id) + " "; });
    number.changed.connect([&](int value) { log += "n" + std::to_string(value) + " "; });
    // Values set by the program are not reported; only the player's choices reach the log. 99 is
    // limited to 6, which explains the n5 further down.
    list.choose_id(20);
    number.set_value(99);
    frame();
    EXPECT_EQ(log, "");
    tap(list.center());
    frame();
    // The open list places its rows in the interface above the tree's root, and no other plain
    // buttons are found there, so this search also tells whether the list is open.
    const auto rows = interface.all<Button>();
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_TRUE(rows[1]->is_on());
    tap(rows[2]->center());
    frame();
    EXPECT_EQ(list.chosen_id(), 30);
    EXPECT_TRUE(interface.all<Button>().empty());
    tap(list.center());
    // The first Escape is consumed by closing the list; the second finds nothing to close and is
    // passed on.
    EXPECT_TRUE(key(Key::ESCAPE));
    EXPECT_FALSE(key(Key::ESCAPE));
    tap(static_cast<Control&>(number.child(0)).center());
    EXPECT_EQ(log, "30 n5 ");
    tap(list.center());
    interface.set_size({480, 640});
    frame();
    EXPECT_TRUE(interface.all<Button>().empty()) << "the list closes when the phone is turned";
    tap(list.center());
    // No frame() follows: the rows have to vanish at once, not when the list itself is freed.
    list.queue_free();
    EXPECT_TRUE(interface.all<Button>().empty()) << "the list closes together with its screen";
}

TEST_F(Screen, ADropDownListCanBeUsedWithKeys)
{
    auto& list = tree.root().add<DropDown>();
    list.set_items({{"Facile", 10}, {"Normal", 20}, {"Difficile", 30}});
    list.choose_id(20);
    frame();
    key(Key::TAB);
    // The first Enter opens the list with the chosen item in focus, and the second one confirms
    // it.
    key(Key::ENTER);
    key(Key::ENTER);
    frame();
    EXPECT_TRUE(interface.all<Button>().empty()) << "the second key chooses the same item again";
    EXPECT_EQ(list.chosen_id(), 20);
    key(Key::ENTER);
    frame();
    key(Key::DOWN);
    key(Key::ENTER);
    frame();
    EXPECT_EQ(list.chosen_id(), 30);
    key(Key::ENTER);
    key(Key::ESCAPE);
    // After closing, the focus returns from the rows to the list, so that the keys continue to
    // work.
    EXPECT_TRUE(list.has_focus());
}

TEST_F(Screen, TextsAreTranslatedExceptThoseOfPlayers)
{
    auto& button = tree.root().add<Button>("Retour");
    auto& player = tree.root().add<Label>("Retour");
    player.set_translated(false);
    frame();
    const float before = button.size().x;
    set_locale("en", "msgid \"Retour\"\nmsgstr \"Back to the main menu\"\n");
    frame();
    EXPECT_GT(button.size().x, before);
    EXPECT_EQ(player.shown_text(), "Retour");
    // The locale is shared by the whole program, so it is set back, which must also restore the
    // old width.
    set_locale("fr");
    frame();
    EXPECT_EQ(button.size().x, before);

    std::string held;
    // By returning true the filter takes the text over, and the label stays unchanged. write()
    // puts it in later without asking the filter again.
    player.set_write_filter([&](const std::string& text) {
        held = text;
        return true;
    });
    player.set_text("12");
    EXPECT_EQ(player.text(), "Retour");
    player.write(held);
    EXPECT_EQ(player.text(), "12");
}

TEST_F(Screen, ThemesAreInheritedAndOverridesCanBeRemoved)
{
    auto theme = std::make_shared<Theme>();
    theme->type("Label").color("text", {1, 0, 0, 1});
    // "Caption" is based on "Label": it has a text size of its own and takes the colour from
    // there.
    theme->type("Caption", "Label").number("text_size", 12);
    theme->type("Tokens").color("accent", {0, 1, 0, 1});
    auto& panel = tree.root().add<PanelBox>();
    panel.set_theme(theme);
    auto& label = panel.add<Label>("Petit", "Caption");
    EXPECT_EQ(label.theme_color("text"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(label.theme_number("text_size"), 12);
    EXPECT_NE(label.find_theme<Color>("accent", "Tokens"), nullptr);
    EXPECT_EQ(label.find_theme<Color>("rarity", "Tokens"), nullptr);
    frame();
    const float small = label.size().y;
    // Handlers of `theme_changed` can override theme items.
    label.theme_changed.connect([&] { label.override_theme("text_size", 40.0f); });
    // Setting the same theme again still notifies the label, whose handler then raises its size
    // from 12 to 40.
    panel.set_theme(theme);
    frame();
    EXPECT_GT(label.size().y, small * 2);
    EXPECT_EQ(*label.theme_override<float>("text_size"), 40);
    auto& other = panel.add<Label>("Petit", "Caption");
    other.override_theme("text_size", 30.0f);
    other.clear_override<float>("text_size");
    EXPECT_EQ(other.theme_number("text_size"), 12);
}

TEST_F(Screen, ANestedInterfaceHasItsOwnSize)
{
    auto& view = tree.root().add<InterfaceView>();
    view.set_size({400, 300});
    // Content of 800 x 600 is shown at half its size in 400 x 300, so the button at 600, 400
    // appears at 300, 200. from_content() gives the point to tap outside.
    view.set_content_size(Vec2(800, 600));
    auto& button = view.content().add<Button>("Dedans");
    auto& field = view.content().add<TextField>();
    button.set_position({600, 400});
    field.set_position({0, 100});
    int presses = 0;
    button.pressed.connect([&] { presses++; });
    frame();
    EXPECT_TRUE(tap(view.from_content() * button.center()));
    EXPECT_EQ(presses, 1);
    // This is 780, 20 in the content, where there is no control, so the tap is not consumed.
    EXPECT_FALSE(tap({390, 10}));
    tap(view.from_content() * field.center());
    type("oui");
    EXPECT_EQ(field.text(), "oui");

    const auto large = [](float size) {
        auto theme = std::make_shared<Theme>();
        theme->type("Button").number("text_size", size);
        return theme;
    };
    view.interface().set_theme(large(40));
    EXPECT_EQ(button.theme_number("text_size"), 40) << "the content uses the theme of its surroundings";
    // The nearest theme wins, so the content's own size of 12 replaces the 40 from its
    // surroundings.
    view.content().set_theme(large(12));
    EXPECT_EQ(button.theme_number("text_size"), 12);
}
