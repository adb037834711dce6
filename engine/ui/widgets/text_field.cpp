/*
 * Connects the editor of a text field to its layout, scrolling, blinking caret, pointer and the
 * device's text input. Changes to the text pass through _text_changed(), which drops the layout
 * and then calls _caret_moved() to scroll and restart the blinking; changes by the player pass
 * through _edited(), which also emits the signal. Losing the focus, or being read-only, ends the
 * device's text input. The text area at the end only adds a height that follows the number of
 * lines.
 */
#include "engine/ui/widgets/text_field.h"
#include "engine/scene/tree.h"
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
        _is_pressed = false;
        if (!is_shown())
            return;
        // The press has already put the caret and thereby dropped a plain selection; one that
        // remains comes from a double tap or from Shift, and is kept for the menu.
        if (!_editor.has_selection())
            _select_word(_pressed_at);
        _show_menu(_pressed_at);
    });
}

// Settings ------------------------------------------------------------------------------------------------------------

void TextField::set_text(std::string_view text)
{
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
    _most_characters = count;
}

void TextField::set_masked(bool masked)
{
    _is_masked = masked;
    _text_changed();
}

void TextField::set_editable(bool editable)
{
    // An unchanged value must not restart the text input, which would also drop what is being
    // composed.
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
    // layout_at() notices a new width or theme but not a new text, so the layout has to be dropped
    // here, before the caret is looked up in it.
    _layout.reset();
    if (has_many_lines())
        content_changed();
    _caret_moved();
}

void TextField::_edited()
{
    _text_changed();
    // Comes last, when layout and scroll position are up to date, because a handler may call
    // set_text().
    changed.emit(_editor.text());
}

/// Scrolls to the caret and restarts its blinking.
void TextField::_caret_moved()
{
    _scroll_to_caret();
    if (!has_focus())
        return;
    _shows_caret = true;
    _blink.start(BLINK, true, Pace::REAL);
}

void TextField::_scroll_to_caret()
{
    queue_redraw();
    // Without a size there is no room to scroll in; resize() does this again once there is one.
    if (size().x <= 0)
        return;
    const Rect room = _text_rect();
    const Rect caret = layout().caret(_editor.shown_caret());
    // The extra 2 keep the caret, which is drawn 2 wide, visible behind the end of the longest
    // line.
    const Vec2 most = glm::max(layout().size() + Vec2(2, 0) - room.size, Vec2(0));
    // Moves no further than needed. In a room 100 wide, a caret ending at 252 scrolls from 0 to
    // 152; going back to a caret at 40 then scrolls to 40. The clamp below pulls the text back
    // when it has become shorter.
    _scroll = glm::max(glm::min(_scroll, caret.position), caret.end() - room.size);
    _scroll = glm::clamp(_scroll, Vec2(0), most);
}

void TextField::resize()
{
    _scroll_to_caret();
    // A field that got the focus before its first layout couldn't tell the device where the text will appear.
    if (!std::exchange(_has_place, true) && has_focus() && _is_editable)
        _start_text_input();
}

void TextField::_start_text_input()
{
    if (auto* device = find_service<Device>())
        device->start_text_input(interface_rect(), _keyboard);
}

void TextField::focus_change()
{
    _shows_caret = false;
    _blink.stop();
    // The unfinished composition is dropped, and the layout with it, because the layout contains
    // the composed text.
    _editor.compose("");
    _layout.reset();
    if (has_focus() && _is_editable) {
        _caret_moved();
        _start_text_input();
    } else if (auto* device = find_service<Device>())
        device->stop_text_input();
    queue_redraw();
}

// Pointer -------------------------------------------------------------------------------------------------------------

bool TextField::has_point(Vec2 point) const
{
    // The area of the cross is enlarged for fingers and can reach beyond the field, where the
    // normal test would miss it.
    return Control::has_point(point) || (_shows_cross() && _clear_rect().contains(point));
}

int TextField::_character_at(Vec2 point) const
{
    // Reverses the offset used in draw(): with the text starting at x 10 and scrolled by 50, a
    // press at x 30 means x 70 in the layout.
    return layout().character_at(point - _text_rect().position + _scroll - Vec2(_indent(), 0));
}

void TextField::_select_word(Vec2 point)
{
    _editor.select_word(_character_at(point));
    _caret_moved();
}

bool TextField::pointer_event(const InputEvent& event)
{
    if (event.kind == InputEvent::Kind::PRESS && event.button == PointerButton::RIGHT) {
        grab_focus();
        _show_menu(event.position);
        return true;
    }
    if (event.is_tap_down()) {
        if (_shows_cross() && _clear_rect().contains(event.position)) {
            // Erases through the editor instead of set_text(), which would clear the undo history;
            // so the player can get the text back.
            _editor.select(0, _editor.count());
            _editor.erase_selection();
            _edited();
            return true;
        }
        _is_pressed = true;
        _pressed_at = event.position;
        _has_selected_word = event.is_double;
        if (event.is_double)
            _select_word(event.position);
        else {
            _editor.put_caret(_character_at(event.position), event.shift);
            _caret_moved();
        }
        if (event.is_touch())
            _long_press.start(LONG_PRESS, false, Pace::REAL);
        return true;
    }
    if (event.kind == InputEvent::Kind::MOVE && _is_pressed) {
        // Only the mouse selects text by dragging; a finger scrolls the page.
        const Vec2 distance = glm::abs(event.position - _pressed_at);
        const bool is_still = std::max(distance.x, distance.y) <= 8;
        if (!is_still)
            _long_press.stop();
        if (event.is_touch())
            return false;
        // After a double click the word stays selected until the pointer is more than 8 away; from
        // there on, the selection is extended from the start of the word.
        if (_has_selected_word && is_still)
            return true;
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

// TextArea ------------------------------------------------------------------------------------------------------------

TextArea::TextArea(std::string placeholder) : TextField(std::move(placeholder)) { }

void TextArea::set_lines(int least, int most)
{
    _least_lines = least;
    _most_lines = most;
    content_changed();
}

float TextArea::content_height(float width) const
{
    // Measures for the width that is being asked about, which need not be the present size of the
    // field.
    const TextLayout& text = layout_at(width - margin().total().x);
    int lines = std::max(text.line_count(), _least_lines);
    // The greatest height is applied last and wins over the least. With 3 and 5, one line takes
    // the height of 3, and seven take that of 5 and scroll.
    if (_most_lines > 0)
        lines = std::min(lines, _most_lines);
    return std::ceil(float(lines) * text.line_height()) + margin().total().y;
}
