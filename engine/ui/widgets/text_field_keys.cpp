/*
 * Turns key events, the clipboard and the context menu into calls to the editor. key_event() takes
 * composed and typed text first, then gives a key to the filter, to Enter, to the caret keys and
 * to the edit keys in this order. Typed text, pasted text and line breaks all go through _type(),
 * which applies the same cleaning and length limit. Moves of the caret end in _caret_moved(), and
 * successful changes in _edited().
 */
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/popup_menu.h"
#include "engine/ui/widgets/text_field.h"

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
    const bool is_mine = event.key != Key::ESCAPE && event.key != Key::TAB;
    // Escape and Tab are left to others. The release of another key is consumed like its press,
    // though nothing happens.
    if (event.kind != Kind::KEY_DOWN || !is_mine)
        return is_mine;
    // While composing, the input method handles the keys itself.
    if (is_composing() || (_key_filter && _key_filter(event)))
        return true;
    // A composition has been ruled out above, so the Enter that confirms one doesn't submit.
    // Repeats of a held key are consumed without submitting again.
    if (event.key == Key::ENTER && !has_many_lines()) {
        if (!event.is_repeat)
            submitted.emit(_editor.text());
        return true;
    }
    if (!_handle_caret_key(event) && !_handle_edit_key(event) && event.key == Key::ENTER)
        _type("\n");
    return true;
}

bool TextField::_type(std::string_view text)
{
    std::string clean;
    // Works on bytes: the unsigned comparison keeps those of multi-byte characters, which may be
    // negative as char. In a single line, "a", tab, "b", carriage return and line feed become "a b
    // " with a blank at the end.
    for (const char letter : readable(text)) // a clipboard may contain anything
        if (letter == '\t' || (letter == '\n' && !has_many_lines()))
            clean += ' ';
        else if (static_cast<unsigned char>(letter) >= ' ' || letter == '\n')
            clean += letter;
    // Has to be read first, because insert() ends the composition. If nothing is inserted after
    // that, the layout still shows the composed text and must be renewed.
    const bool was_composing = is_composing();
    if (_is_editable && _editor.insert(clean, _most_characters))
        _edited();
    else if (was_composing)
        _text_changed();
    return true;
}

/// Handles keys that move the caret.
bool TextField::_handle_caret_key(const InputEvent& event)
{
    const int caret = _editor.caret();
    const auto go = [&](int to) {
        // put_caret() limits the position, so Left at 0 may ask for -1.
        _editor.put_caret(to, event.shift);
        _caret_moved();
        return true;
    };
    const auto go_line = [&](float direction) {
        const Rect place = layout().caret(caret);
        return go(layout().character_at({place.position.x, place.center().y + direction * layout().line_height()}));
    };
    const int direction = event.key == Key::LEFT ? -1 : 1;
    switch (event.key) {
    case Key::LEFT:
    case Key::RIGHT:
        // Without Shift, an arrow only leaves the selection: from 2 to 5, Left goes to 2 and Right
        // to 5.
        if (_editor.has_selection() && !event.shift)
            return go(direction < 0 ? _editor.selection_start() : _editor.selection_end());
        return go(event.control ? _editor.word_edge(caret, direction) : caret + direction);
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
        // The start of the next line would show the caret there, so End stops one character
        // earlier. In "ab", line break, "cd", it goes to 2 on the first line and to 5, the end of
        // the text, on the last.
        return go(event.key == Key::HOME ? lines.line_start(line) : lines.line_start(line + 1) - (is_last ? 0 : 1));
    }
    default:
        return false;
    }
}

/// Handles keys that change or copy the text.
bool TextField::_handle_edit_key(const InputEvent& event)
{
    const int caret = _editor.caret();
    const auto erase = [&](int direction) {
        const int to = event.control ? _editor.word_edge(caret, direction) : caret + direction;
        // A selection is erased as it is, whatever the direction. Backspace at 0 asks for the
        // range -1 to 0, which erase() limits to nothing, so no signal is emitted.
        const bool is_changed = _editor.has_selection() ? _editor.erase_selection()
                                                        : _editor.erase(std::min(caret, to), std::max(caret, to));
        if (is_changed)
            _edited();
        return true;
    };
    if (_is_editable && (event.key == Key::BACKSPACE || event.key == Key::DELETE))
        return erase(event.key == Key::BACKSPACE ? -1 : 1);
    // On some keyboards, Ctrl and Alt together write a special character.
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
        // Ctrl+Y and Ctrl+Shift+Z redo, Ctrl+Z alone undoes.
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
    // The key counts as handled even if nothing may be copied.
    if (_is_masked || !_editor.has_selection())
        return true;
    if (auto* device = find_service<Device>())
        device->set_clipboard(_editor.selected_text());
    // In a read-only field, cutting only copies.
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
    if (items.empty() || !is_shown()) // taking the focus may have closed the page
        return;
    // The menu opens at a strip 16 high around the pointer: for y 100 it reaches from 92 to 108.
    PopupMenu& menu = PopupMenu::open(*this, {at - Vec2(0, 8), {0, 16}}, std::move(items));
    menu.chosen.connect(this, [this](int id) {
        // The field draws its selection only with the focus, so it takes the focus before acting
        // on the choice.
        grab_focus();
        if (id == ALL)
            select_all();
        else if (id == PASTE)
            _paste();
        else
            _copy(id == CUT);
    });
}
