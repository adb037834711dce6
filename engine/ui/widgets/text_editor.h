#pragma once
#include <string>
#include <string_view>
#include <vector>

/// A text that is being edited: caret, selection, undo, and the text that an input method is composing. Positions are
/// counted in characters as the player sees them.
class TextEditor {
public:
    const std::string& text() const { return _text; }
    /// Clears the undo history. Keeps the caret in place if the text is long enough.
    void set_text(std::string_view text);
    /// Includes the text being composed.
    std::string shown_text() const;
    int count() const;

    int caret() const { return _caret; }
    /// Where the caret is shown: after the text being composed.
    int shown_caret() const;
    bool has_selection() const { return _caret != _anchor; }
    int selection_start() const { return std::min(_caret, _anchor); }
    int selection_end() const { return std::max(_caret, _anchor); }
    std::string selected_text() const { return part(selection_start(), selection_end()); }
    std::string part(int from, int to) const;
    /// `selects`: keeps the other end of the selection in place.
    void put_caret(int at, bool selects = false);
    void select(int from, int to);
    /// Selects the word that contains or touches the position `at`. Selects nothing between two blanks.
    void select_word(int at);
    /// Returns the next start (`direction` −1) or end (`direction` 1) of a word.
    int word_edge(int from, int direction) const;

    // Changes. Return true if there was something to change.
    /// Replaces the selection, unless there is nothing to insert. Drops what would exceed `most` characters; 0: no
    /// limit.
    bool insert(std::string_view text, int most = 0);
    bool erase(int from, int to);
    bool erase_selection() { return erase(selection_start(), selection_end()); }
    bool undo();
    bool redo();

    void compose(std::string_view text) { _composition = text; }
    bool is_composing() const { return !_composition.empty(); }

private:
    struct State {
        std::string text;
        int caret = 0;
    };
    std::size_t _byte_at(int character) const;
    void _replace(int from, int to, std::string_view by);
    static bool _step(std::vector<State>& from, std::vector<State>& to, TextEditor& editor);

    std::string _text, _composition;
    int _caret = 0, _anchor = 0;
    std::vector<State> _undo_states, _redo_states;
    /// The caret after the last typed letter, else -1: letters typed in a row are undone together.
    int _typed_up_to = -1;
};
