/*
 * Lets the player edit text by keyboard, input method, clipboard and pointer. Text and selection
 * belong to _editor, and the layout is dropped whenever the text shown changes. Edits by the user
 * end in _edited, which refreshes the field and emits `changed`; changes by code go through
 * _text_changed without that signal. Both lead to _caret_moved, which scrolls the caret into sight
 * and restarts its blinking. TextArea builds on this and derives its height from the number of
 * lines.
 */
#include "engine/ui/text_field.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/drop_down.h"
#include "engine/ui/interface.h"

static constexpr double BLINK = 0.55;
static constexpr double LONG_PRESS = 0.5;

TextField::TextField(std::string placeholder) : _placeholder(std::move(placeholder))
{
    set_pointer_mode(PointerMode::STOP);
    set_focus_mode(FocusMode::ALL);
    set_pointer_shape(PointerShape::TEXT);
    _blink.timeout.connect(this, [this] {
        _shows_caret = !_shows_caret;
        queue_redraw();
    });
    _long_press.timeout.connect(this, [this] {
        // The press has become a menu, so later moves must no longer extend the selection.
        _is_pressed = false;
        const int at = _character_at(_pressed_at);
        if (!_editor.has_selection())
            select(_editor.word_edge(at, -1), _editor.word_edge(at, 1));
        _show_menu(_pressed_at);
    });
}

// Settings ------------------------------------------------------------------------------------------------------------

void TextField::set_text(std::string_view text)
{
    // Setting the same text again leaves caret, selection and composition as they are.
    if (_editor.text() == text)
        return;
    _editor.set_text(text);
    _text_changed();
}

void TextField::set_placeholder(std::string text)
{
    _placeholder = std::move(text);
    queue_redraw();
}

void TextField::set_most_characters(int count)
{
    // Applies to what is inserted from now on. A text that is already longer isn't shortened.
    _most_characters = count;
}

void TextField::set_masked(bool masked)
{
    _is_masked = masked;
    _text_changed();
}

void TextField::set_editable(bool editable)
{
    // While the field has the focus, focus_change has to start or stop the device's text input,
    // because no focus event will come.
    if (std::exchange(_is_editable, editable) == editable)
        return;
    if (has_focus())
        focus_change();
    queue_redraw();
}

void TextField::set_text_align(HorizontalAlign align)
{
    _text_align = align;
    _text_changed();
}

void TextField::set_clear_button(bool shown)
{
    _has_clear_button = shown;
    queue_redraw();
}

void TextField::set_icon(Icon icon)
{
    _icon = std::move(icon);
    queue_redraw();
}

void TextField::set_caret(int character)
{
    _editor.put_caret(character);
    _caret_moved();
}

void TextField::select(int from, int to)
{
    _editor.select(from, to);
    _caret_moved();
}

// Changes -------------------------------------------------------------------------------------------------------------

void TextField::_text_changed()
{
    // Must come first, as both calls below may ask for the new layout.
    _layout.reset();
    if (has_many_lines())
        content_changed();
    _caret_moved();
}

void TextField::_edited()
{
    _text_changed();
    changed.emit(_editor.text());
}

/// Keeps the caret in sight and lit.
void TextField::_caret_moved()
{
    queue_redraw();
    if (!is_in_tree())
        return;
    const Rect room = _text_rect();
    const Rect caret = layout().caret(_editor.shown_caret());
    // The 2 units leave space for the caret behind the last letter.
    const Vec2 most = glm::max(layout().size() + Vec2(2, 0) - room.size, Vec2(0));
    // The first part scrolls back to a caret before the visible area, the second forward to one
    // behind it. In a room 100 wide, a caret from 130 to 132 moves the scroll from 0 to 32. The
    // clamp then keeps it from going beyond a text that has become shorter.
    _scroll = glm::max(glm::min(_scroll, caret.position), caret.end() - room.size);
    _scroll = glm::clamp(_scroll, Vec2(0), most);
    if (!has_focus())
        return;
    // Starting the timer anew keeps the caret lit while the user types or moves it.
    _shows_caret = true;
    _blink.start(BLINK, true, Pace::REAL);
}

// Runs when the focus comes or goes, and from set_editable. An unfinished composition is dropped
// in each case, and only an editable field with focus asks the device for text input.
void TextField::focus_change()
{
    auto* device = find_service<Device>();
    _shows_caret = false;
    _blink.stop();
    _editor.compose("");
    _layout.reset();
    if (has_focus() && _is_editable) {
        _caret_moved();
        if (device)
            device->start_text_input(interface_rect(), _keyboard);
    } else if (device)
        device->stop_text_input();
    queue_redraw();
}

// Keys ----------------------------------------------------------------------------------------------------------------

bool TextField::key_event(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    if (event.kind == Kind::COMPOSITION || event.kind == Kind::TEXT) {
        if (!_is_editable)
            return false;
        if (event.kind == Kind::TEXT)
            return _type(event.text);
        _editor.compose(event.text);
        _text_changed();
        return true;
    }
    // Escape and Tab are left to others. Every other key counts as handled, even if it does
    // nothing here, so that it has no effect elsewhere while the user types.
    const bool is_mine = event.key != Key::ESCAPE && event.key != Key::TAB;
    if (event.kind != Kind::KEY_DOWN || !is_mine)
        return is_mine;
    // The input method acts on its keys itself.
    if (is_composing() || (_key_filter && _key_filter(event)))
        return true;
    if (event.key == Key::ENTER && !has_many_lines()) {
        // Holding the key down submits only once.
        if (!event.is_repeat)
            submitted.emit(_editor.text());
        return true;
    }
    // Enter gets here only in a field with many lines, where it breaks the line.
    if (!_walk(event) && !_command(event) && event.key == Key::ENTER)
        _type("\n");
    return true;
}

// Inserts typed or pasted text after filtering it. In a field of one line, "a\tb\r\nc" becomes "ab
// c": tab and carriage return are dropped and the line end turns into a blank. The bytes are
// compared unsigned, as those of letters beyond ASCII could otherwise be negative and get lost.
bool TextField::_type(std::string_view text)
{
    std::string clean;
    for (const char letter : text)
        if (letter == '\n' && !has_many_lines())
            clean += ' ';
        else if (static_cast<unsigned char>(letter) >= ' ' || letter == '\n')
            clean += letter;
    // Asked before inserting. If nothing was inserted, a composition that was on display still
    // needs a new layout, but `changed` must not go out.
    const bool was_composing = is_composing();
    if (_is_editable && _editor.insert(clean, _most_characters))
        _edited();
    else if (was_composing)
        _text_changed();
    return true;
}

/// Keys that move the caret.
bool TextField::_walk(const InputEvent& event)
{
    const int caret = _editor.caret();
    const auto go = [&](int to) {
        _editor.put_caret(to, event.shift);
        _caret_moved();
        return true;
    };
    const auto go_line = [&](float way) {
        const Rect place = layout().caret(caret);
        // Looks for the character one line height above or below the middle of the caret, at the
        // same x.
        return go(layout().character_at({place.position.x, place.center().y + way * layout().line_height()}));
    };
    const int way = event.key == Key::LEFT ? -1 : 1;
    switch (event.key) {
    case Key::LEFT:
    case Key::RIGHT:
        // Without shift, an arrow only collapses the selection to its edge on that side.
        if (_editor.has_selection() && !event.shift)
            return go(way < 0 ? _editor.selection_start() : _editor.selection_end());
        return go(event.control ? _editor.word_edge(caret, way) : caret + way);
    case Key::UP:
        return has_many_lines() && go_line(-1);
    case Key::DOWN:
        return has_many_lines() && go_line(1);
    case Key::HOME:
    case Key::END: {
        const TextLayout& lines = layout();
        int line = 0;
        // Finds the last line that starts at or before the caret.
        while (line + 1 < lines.line_count() && lines.line_start(line + 1) <= caret)
            line++;
        const bool is_last = line + 1 == lines.line_count();
        // In "ab\ncd" the second line starts at 3, so End on the first goes to 2, before the line
        // end. The last line has none to stay in front of.
        return go(event.key == Key::HOME ? lines.line_start(line) : lines.line_start(line + 1) - (is_last ? 0 : 1));
    }
    default:
        return false;
    }
}

/// Keys that change the text or bring it elsewhere.
bool TextField::_command(const InputEvent& event)
{
    const int caret = _editor.caret();
    const auto erase = [&](int way) {
        // With control held, erases up to the edge of the word. A selection takes precedence over
        // both.
        const int to = event.control ? _editor.word_edge(caret, way) : caret + way;
        const bool is_changed = _editor.has_selection() ? _editor.erase_selection()
                                                        : _editor.erase(std::min(caret, to), std::max(caret, to));
        if (is_changed)
            _edited();
        return true;
    };
    if (_is_editable && (event.key == Key::BACKSPACE || event.key == Key::DELETE))
        return erase(event.key == Key::BACKSPACE ? -1 : 1);
    // With both of them held, some keyboards write another letter.
    if (!event.control || event.alt)
        return false;
    switch (event.key) {
    case Key::A:
        select_all();
        return true;
    case Key::C:
        return _copy(false);
    case Key::X:
        return _copy(true);
    case Key::V:
        _paste();
        return true;
    case Key::Z:
    case Key::Y:
        // Control with Y or with shift and Z redoes, control with Z alone undoes. `changed` goes
        // out only if something was undone or redone.
        if (_is_editable && (event.key == Key::Y || event.shift ? _editor.redo() : _editor.undo()))
            _edited();
        return true;
    default:
        return false;
    }
}

// Clipboard -----------------------------------------------------------------------------------------------------------

bool TextField::_copy(bool cut)
{
    // A masked text never reaches the clipboard. The key still counts as handled.
    if (_is_masked || !_editor.has_selection())
        return true;
    if (auto* device = find_service<Device>())
        device->set_clipboard(_editor.selected_text());
    // Cutting in a field that isn't editable only copies.
    if (cut && _is_editable && _editor.erase_selection())
        _edited();
    return true;
}

void TextField::_paste()
{
    if (auto* device = find_service<Device>())
        _type(device->clipboard());
}

void TextField::_show_menu(Vec2 at)
{
    // The numbers come back through `chosen` and tell which entry was picked.
    enum { CUT, COPY, PASTE, ALL };
    const bool can_copy = _editor.has_selection() && !_is_masked;
    std::vector<MenuItem> items;
    if (can_copy && _is_editable)
        items.push_back({"Couper", CUT});
    if (can_copy)
        items.push_back({"Copier", COPY});
    if (_is_editable)
        items.push_back({"Coller", PASTE});
    if (_editor.count() > 0)
        items.push_back({"Tout sélectionner", ALL});
    if (items.empty())
        return;
    // The menu opens at a strip that reaches 8 units above and below the point.
    PopupMenu& menu = PopupMenu::open(*this, {at - Vec2(0, 8), {0, 16}}, std::move(items));
    menu.chosen.connect(this, [this](int id) {
        grab_focus();
        if (id == ALL)
            select_all();
        else if (id == PASTE)
            _paste();
        else
            _copy(id == CUT);
    });
}

// Pointer -------------------------------------------------------------------------------------------------------------

int TextField::_character_at(Vec2 point) const
{
    // Converts from the field's coordinates to those of the layout. With the text area at x = 10,
    // a scroll of 32 and no indent, a point at 50 lies at 72 in the text.
    return layout().character_at(point - _text_rect().position + _scroll - Vec2(_indent(), 0));
}

bool TextField::pointer_event(const InputEvent& event)
{
    if (event.kind == InputEvent::Kind::PRESS && event.button == PointerButton::RIGHT) {
        // The caret isn't moved, so an existing selection remains for the menu to copy or cut.
        grab_focus();
        _show_menu(event.position);
        return true;
    }
    if (event.is_tap_down()) {
        // Comes before the press is noted, so the tap on the button neither moves the caret nor
        // starts a selection. It counts as an edit and emits `changed`.
        if (_has_clear_button && _is_editable && !text().empty() && _clear_rect().contains(event.position)) {
            _editor.select(0, _editor.count());
            _editor.erase_selection();
            _edited();
            return true;
        }
        _is_pressed = true;
        _pressed_at = event.position;
        const int at = _character_at(event.position);
        if (event.is_double)
            select(_editor.word_edge(at, -1), _editor.word_edge(at, 1));
        else {
            // With shift held, the selection extends to the point instead of starting anew.
            _editor.put_caret(at, event.shift);
            _caret_moved();
        }
        if (event.is_touch())
            _long_press.start(LONG_PRESS, false, Pace::REAL);
        return true;
    }
    if (event.kind == InputEvent::Kind::MOVE && _is_pressed) {
        // A finger scrolls the page; only the mouse selects as it is drawn along.
        const Vec2 way = glm::abs(event.position - _pressed_at);
        // Small movements are tolerated, since a finger never rests quite still. Beyond 8 units
        // the press no longer opens the menu.
        if (std::max(way.x, way.y) > 8)
            _long_press.stop();
        if (event.is_touch())
            return false;
        _editor.put_caret(_character_at(event.position), true);
        _caret_moved();
        return true;
    }
    if (event.is_tap_up()) {
        _is_pressed = false;
        _long_press.stop();
        return true;
    }
    return false;
}

// Area ----------------------------------------------------------------------------------------------------------------

TextArea::TextArea(std::string placeholder) : TextField(std::move(placeholder)) { }

// `most` of 0 means that the area grows with its text without limit.
void TextArea::set_lines(int least, int most)
{
    _least_lines = least;
    _most_lines = most;
    content_changed();
}

float TextArea::content_height(float width) const
{
    const TextLayout& text = layout_at(width - margin().total().x);
    // With least 2, most 5 and a line height of 20, seven lines give 100 plus the margins, and the
    // rest is reached by scrolling. If the two limits contradict each other, the upper one wins.
    int lines = std::max(text.line_count(), _least_lines);
    if (_most_lines > 0)
        lines = std::min(lines, _most_lines);
    return std::ceil(float(lines) * text.line_height()) + margin().total().y;
}
