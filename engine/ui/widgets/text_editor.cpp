/*
 * Edits a text whose positions count shaped characters while the string is indexed in bytes, so
 * positions are converted by shaping the text again. insert() and erase() both change it through
 * _replace(), which saves the old state for undo and empties the redo history. The text being
 * composed stays outside the real text and is only put in at the caret by shown_text().
 */
#include "engine/ui/widgets/text_editor.h"
#include "engine/base/text.h"
#include "engine/ui/text/shaping.h"

// The default font is enough, as only boundaries, counts and blanks are read from the result.
static std::shared_ptr<const ShapedText> _characters(std::string_view text)
{
    return shape(text, Font());
}

int TextEditor::count() const
{
    return _characters(_text)->count();
}

std::size_t TextEditor::_byte_at(int character) const
{
    // The position may equal count(), so the list needs a closing entry that holds the length of
    // the text.
    return _characters(_text)->characters[std::size_t(character)].byte;
}

std::string TextEditor::part(int from, int to) const
{
    const std::size_t start = _byte_at(from);
    return _text.substr(start, _byte_at(to) - start);
}

void TextEditor::set_text(std::string_view text)
{
    if (_text == text)
        return;
    _text = text;
    _composition.clear();
    _undo_states.clear();
    _redo_states.clear();
    _typed_up_to = -1;
    put_caret(_caret);
}

std::string TextEditor::shown_text() const
{
    std::string shown = _text;
    return shown.insert(_byte_at(_caret), _composition);
}

int TextEditor::shown_caret() const
{
    return _caret + (_composition.empty() ? 0 : _characters(_composition)->count());
}

void TextEditor::put_caret(int at, bool selects)
{
    _caret = std::clamp(at, 0, count());
    _anchor = selects ? std::min(_anchor, count()) : _caret;
}

void TextEditor::select(int from, int to)
{
    put_caret(from);
    // The first call put both ends at `from`; this one moves only the caret, so the anchor stays
    // behind.
    put_caret(to, true);
}

void TextEditor::select_word(int at)
{
    const auto shaped = _characters(_text);
    const auto is_blank = [&](int character) { return shaped->characters[std::size_t(character)].is_blank; };
    int from = std::clamp(at, 0, shaped->count());
    int to = from;
    while (from > 0 && !is_blank(from - 1))
        from--;
    while (to < shaped->count() && !is_blank(to))
        to++;
    select(from, to);
}

int TextEditor::word_edge(int from, int direction) const
{
    const auto shaped = _characters(_text);
    const auto is_blank = [&](int at) { return shaped->characters[std::size_t(at)].is_blank; };
    // Moving left looks at the character before the position, moving right at the one after it. In
    // "ab  cd", going right from 2 skips both blanks and stops at 6.
    const int next = direction < 0 ? -1 : 0;
    int at = from;
    while (at + next >= 0 && at + next < shaped->count() && is_blank(at + next))
        at += direction;
    while (at + next >= 0 && at + next < shaped->count() && !is_blank(at + next))
        at += direction;
    return at;
}

void TextEditor::_replace(int from, int to, std::string_view by)
{
    const std::size_t start = _byte_at(from);
    const std::size_t end = _byte_at(to);
    _undo_states.push_back({_text, _caret});
    _redo_states.clear();
    _text.replace(start, end - start, by);
    // The inserted text may have merged with its neighbours into one character.
    const auto shaped = _characters(_text);
    // The caret goes to the first character that starts at or after the end of the inserted bytes.
    // An accent of 2 bytes that merges with an "e" at byte 0 ends at byte 3, so the caret becomes
    // 1.
    int caret = 0;
    while (caret < shaped->count() && shaped->characters[std::size_t(caret)].byte < start + by.size())
        caret++;
    put_caret(caret);
}

/// Returns as much of `text` as fits into `room` characters, without splitting a character.
static std::string_view _fitting(std::string_view text, int room)
{
    if (text_length(text) <= room)
        return text;
    const auto shaped = _characters(text);
    std::size_t end = 0;
    // Tries one whole character more each time. With room for 3, "ab" and a character that counts
    // as 2 give "ab".
    for (int i = 1; i <= shaped->count(); i++) {
        const std::size_t next = shaped->characters[std::size_t(i)].byte;
        if (text_length(text.substr(0, next)) > room)
            break;
        end = next;
    }
    return text.substr(0, end);
}

bool TextEditor::insert(std::string_view text, int most)
{
    _composition.clear();
    // The selection will be replaced, so its length is free again: with most 10, a text of 9 and 3
    // selected, 4 fit.
    if (most > 0)
        text = _fitting(text, std::max(0, most - text_length(_text) + text_length(selected_text())));
    if (text.empty())
        return false;
    // Has to be worked out before _replace() moves the caret. A blank or a line break starts a new
    // undo step, so typing "ab cd" is undone to "ab" and then to nothing.
    const bool goes_on = _typed_up_to == _caret && !has_selection() && text != " " && text != "\n";
    _replace(selection_start(), selection_end(), text);
    if (goes_on && _undo_states.size() > 1)
        _undo_states.pop_back();
    _typed_up_to = _caret;
    return true;
}

bool TextEditor::erase(int from, int to)
{
    from = std::max(from, 0);
    to = std::min(to, count());
    if (from >= to)
        return false;
    _replace(from, to, "");
    put_caret(from);
    _typed_up_to = -1;
    return true;
}

bool TextEditor::_step(std::vector<State>& from, std::vector<State>& to, TextEditor& editor)
{
    if (from.empty())
        return false;
    // The current state goes to the opposite history, so undo and redo are the same step with the
    // two lists swapped.
    to.push_back({editor._text, editor._caret});
    const State state = std::move(from.back());
    from.pop_back();
    editor._text = state.text;
    editor._typed_up_to = -1;
    editor.put_caret(state.caret);
    return true;
}

bool TextEditor::undo()
{
    return _step(_undo_states, _redo_states, *this);
}

bool TextEditor::redo()
{
    return _step(_redo_states, _undo_states, *this);
}
