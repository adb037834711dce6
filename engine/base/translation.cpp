/*
 * Holds the texts of the current language in one map, which `set_locale` clears and refills from a
 * catalogue. A lookup joins context and French text into a key; if it finds nothing, the callers
 * fall back to the French text.
 */
#include "engine/base/translation.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include <unordered_map>

Signal<> locale_changed;

static std::string _locale = "fr";
/// The key consists of the context, character 4 as in compiled catalogues, and the French text.
static std::unordered_map<std::string, std::string> _texts;

static std::string _key(std::string_view context, std::string_view french)
{
    std::string key(context);
    if (!context.empty())
        key += '\4';
    return key.append(french);
}

/// Reads a catalogue line by line: a keyword and a quoted text, which may continue on further quoted lines.
static void _read_catalogue(std::string_view catalogue)
{
    std::string context, french, translation, ignored;
    std::string* current = &ignored;
    const auto keep_entry = [&] {
        // Skips the header, whose French text is empty, and entries that aren't translated yet. If
        // a key occurs twice, the later entry wins.
        if (!french.empty() && !translation.empty())
            _texts[_key(context, french)] = translation;
        context = french = translation = "";
    };
    int number = 0;
    int invalid_line = 0;
    for (const std::string& raw : split(catalogue, "\n")) {
        const std::string line = trimmed(raw);
        number++;
        if (line.empty() || line.starts_with('#'))
            continue;
        // Without a quote, `find` returns npos, which `substr` would reject with an exception
        // below; the size gives an empty rest instead.
        const std::size_t quote = std::min(line.find('"'), line.size());
        const std::string keyword = trimmed(line.substr(0, quote));
        // A "msgid" right after a "msgctxt" belongs to the same entry. Keeping the entry there
        // would clear its context.
        if (keyword == "msgctxt" || (keyword == "msgid" && current != &context))
            keep_entry();
        // A line without a keyword continues the current text. Unknown keywords, such as
        // "msgid_plural", collect into `ignored`.
        if (!keyword.empty())
            current = keyword == "msgctxt" ? &context
                : keyword == "msgid"       ? &french
                : keyword == "msgstr"      ? &translation
                                           : &ignored;
        const auto text = parse_json(line.substr(quote));
        if (text && text->is_string())
            *current += text->get<std::string>();
        else if (invalid_line == 0)
            invalid_line = number;
    }
    keep_entry();
    if (invalid_line > 0)
        log_warning("Traduction « {} » : la ligne {} est illisible", _locale, invalid_line);
}

const std::string* detail::translation(std::string_view french, std::string_view context)
{
    if (_texts.empty())
        return nullptr;
    const auto found = _texts.find(_key(context, french));
    // Points into `_texts`, so it is valid only until the next `set_locale`.
    return found == _texts.end() ? nullptr : &found->second;
}

std::string tr_context(std::string_view context, std::string_view french)
{
    const std::string* translation = detail::translation(french, context);
    return translation ? *translation : std::string(french);
}

const std::string& locale()
{
    return _locale;
}

void set_locale(std::string code, std::string_view catalogue)
{
    _locale = std::move(code);
    _texts.clear();
    _read_catalogue(catalogue);
    // Comes last, so that receivers calling `tr` already get the new texts.
    locale_changed.emit();
}
