#pragma once
#include <string>
#include <string_view>
#include <vector>

/// A text while it is being written: caret, selection, undo, and what an input method is composing. Places count
/// characters as the player sees them.
class TextEditor {
public:
    const std::string& text() const { return _text; }
    /// Forgets what could be undone; the caret stays as far as there is text.
    void set_text(std::string_view text);
    /// With what is being composed.
    std::string shown_text() const;
    int count() const;

    int caret() const { return _caret; }
    /// Where the caret is seen: behind what is being composed.
    int shown_caret() const;
    bool has_selection() const { return _caret != _anchor; }
    int selection_start() const { return std::min(_caret, _anchor); }
    int selection_end() const { return std::max(_caret, _anchor); }
    std::string selected_text() const { return part(selection_start(), selection_end()); }
    std::string part(int from, int to) const;
    /// `selects`: the other end of the selection stays.
    void put_caret(int at, bool selects = false);
    void select(int from, int to);
    /// The next place where a word begins or ends, that way.
    int word_edge(int from, int way) const;

    // Changes; true when there was one
    /// In place of the selection; what would exceed `most` characters is left out. 0: no limit.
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
    std::vector<State> _undone, _redone;
    int _typed_up_to = -1; ///< letters typed in a row are undone together
};
