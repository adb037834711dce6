/*
 * Finds quoted texts in C++ code in one pass from left to right, without parsing the language.
 * read() chooses a step by the next characters, and a stack of open brackets tells which call and
 * argument surround a text. A text stays open after its closing quote, because another piece or a
 * "+" may follow; blanks and comments don't end it. The callback gets it once something else
 * arrives, and must copy what it keeps, as the same object serves the next text.
 */
#include "tools/extract_translations/code_texts.h"
#include "engine/base/json.h"
#include <algorithm>
#include <cctype>

namespace {

bool _is_word(char character)
{
    return std::isalnum(static_cast<unsigned char>(character)) || character == '_';
}

class CodeReader {
public:
    CodeReader(std::string_view code, const std::function<void(const CodeText&)>& found)
        : _code(code),
          _found(found) { }

    // The order of the tests matters: comments and R"(…)" must be recognized before a plain quote.
    // A "#" skips its whole line, so the paths of includes are never reported.
    void read()
    {
        while (_at < _code.size()) {
            const char next = _code[_at];
            if (std::isspace(static_cast<unsigned char>(next)))
                _skip(1);
            else if (_sees("//") || next == '#')
                _skip_line();
            else if (_sees("/*"))
                _skip_past("*/", 2);
            else if (_sees("R\"") && !_follows_word())
                _skip_block();
            else if (next == '"')
                _read_text();
            else if (next == '\'' && !_follows_word())
                _skip_character();
            else
                _read_character(next);
        }
        _finish_text();
    }

private:
    bool _sees(std::string_view text) const { return _code.substr(_at).starts_with(text); }
    /// True for the quotes in numbers such as 1'000.
    bool _follows_word() const { return _at > 0 && _is_word(_code[_at - 1]); }

    // The reading position moves forward only here, which is what keeps `_line` right.
    void _skip(std::size_t count)
    {
        const std::size_t end = std::min(_at + count, _code.size());
        _line += int(std::count(_code.begin() + std::ptrdiff_t(_at), _code.begin() + std::ptrdiff_t(end), '\n'));
        _at = end;
    }
    void _skip_past(std::string_view text, std::size_t from)
    {
        const std::size_t end = _code.find(text, _at + from);
        _skip(end == _code.npos ? _code.size() : end + text.size() - _at);
    }
    void _skip_line()
    {
        // A backslash before the line break continues the comment or directive on the next line.
        // The last condition ends the loop where the code ends.
        do
            _skip_past("\n", 0);
        while (_at > 1 && _code[_at - 2] == '\\' && _at < _code.size());
    }
    void _skip_block()
    {
        const std::size_t open = _code.find('(', _at);
        _finish_text();
        // The end repeats the characters between the quote and the bracket: R"x( is closed by )x".
        _skip_past(")" + std::string(_code.substr(_at + 2, std::min(open, _code.size()) - _at - 2)) + "\"", 2);
    }
    void _skip_character()
    {
        _skip(1);
        // Steps over escapes, so '\'' ends at the right quote. Without this method, '"' would open
        // a text.
        while (_at < _code.size() && _code[_at] != '\'')
            _skip(_code[_at] == '\\' ? 2 : 1);
        _skip(1);
    }

    void _read_text()
    {
        std::size_t end = _at + 1;
        while (end < _code.size() && _code[end] != '"')
            end += _code[end] == '\\' ? 2 : 1;
        const std::string_view quoted = _code.substr(_at, end + 1 - _at);
        // Only the first piece records the line, the calls and what stands before it; later pieces
        // just add to the text.
        if (!_is_open) {
            _text = {.line = _line,
                .calls = _calls,
                .assigned_to = _assigned_to(),
                .is_joined = _last == '+',
                .is_compared = _last == '=' && _before_last == '='};
            _is_open = true;
        }
        // A piece with an escape that JSON lacks, such as \x41, adds nothing.
        const auto text = parse_json(quoted); // JSON has the same escapes as the texts need
        _text.text += text && text->is_string() ? text->get<std::string>() : "";
        _skip(quoted.size());
        _last = '"';
    }

    void _read_character(char character)
    {
        // Must come before _finish_text, so that the "+" in "a" + b still reaches the open text.
        if (character == '+')
            _text.is_joined = true;
        _finish_text();
        // Braces and square brackets are pushed too, so that commas inside them don't count as
        // arguments of the outer call.
        if (character == '(' || character == '{' || character == '[')
            _calls.push_back({_name_before(_at), 0});
        else if ((character == ')' || character == '}' || character == ']') && !_calls.empty())
            _calls.pop_back();
        else if (character == ',' && !_calls.empty())
            _calls.back().argument++;
        _before_last = std::exchange(_last, character);
        _skip(1);
    }

    void _finish_text()
    {
        if (std::exchange(_is_open, false))
            _found(_text);
    }

    /// Returns the name before a bracket, such as "add<Label>".
    std::string _name_before(std::size_t at) const
    {
        std::size_t from = at;
        // Walks back to the "<" that matches. A ";" stops the walk if the ">" was a comparison.
        if (from > 0 && _code[from - 1] == '>')
            for (int depth = 0; from > 0;) {
                const char character = _code[--from];
                depth += character == '>' ? 1 : character == '<' ? -1 : 0;
                if (depth == 0 || character == ';')
                    break;
            }
        while (from > 0 && _is_word(_code[from - 1]))
            from--;
        return std::string(_code.substr(from, at - from));
    }

    /// Returns the member that the next value is assigned to.
    std::string _assigned_to() const
    {
        // Looks backwards from the quote. "=" and "+=" count, "==" doesn't, and the name must
        // follow a dot: `std::string text = "…"` gives "".
        std::size_t at = _at;
        const auto skip_blanks = [&] {
            while (at > 0 && std::isspace(static_cast<unsigned char>(_code[at - 1])))
                at--;
        };
        skip_blanks();
        if (at == 0 || _code[at - 1] != '=' || _code.substr(0, at).ends_with("=="))
            return "";
        at -= at > 1 && _code[at - 2] == '+' ? 2 : 1;
        skip_blanks();
        const std::string name = _name_before(at);
        return at > name.size() && _code[at - name.size() - 1] == '.' ? name : "";
    }

    std::string_view _code;
    const std::function<void(const CodeText&)>& _found;
    std::size_t _at = 0;
    int _line = 1;
    char _last = ' ', _before_last = ' '; ///< the last two characters that are not blank
    std::vector<CodeText::Call> _calls;
    CodeText _text;
    bool _is_open = false; ///< more of the text may follow
};

}

void find_code_texts(std::string_view code, const std::function<void(const CodeText&)>& found)
{
    CodeReader(code, found).read();
}
