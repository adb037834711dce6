/*
 * Collects the texts that may need a translation, from the records and the code in "engine" and
 * "game". The constructor walks these folders; each text worth keeping goes through _add, which
 * holds one entry per French text. `_all` separately gathers the other strings found on the way,
 * and those of "server" and "tools", so that has() can tell whether a text still exists. The lists
 * and counters filled meanwhile feed summary() and report().
 */
#include "tools/extract_translations/extraction.h"
#include "engine/base/text.h"
#include "engine/files/config_file.h"
#include <fstream>
#include <ranges>
#include <regex>

static std::string _content(const std::filesystem::path& path)
{
    // A file that can't be opened gives an empty text.
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

/// Returns true if anything readable is left without placeholders and tags.
static bool _is_visible(const std::string& text)
{
    // "[b]%s[/b]" leaves nothing and "%d / %d" only a slash, so neither is visible; "%d pts" is.
    static const std::regex PLACES("%[-+ 0#]*[0-9]*(\\.[0-9]+)?[sdfxXcoeEgGi%]|\\{[A-Za-z0-9_]*\\}"),
        TAGS("\\[/?[a-z_]+(=[^\\]]*)?\\]");
    // A letter differs between upper and lower case.
    const std::string bare = std::regex_replace(std::regex_replace(text, PLACES, ""), TAGS, "");
    return upper(bare) != lower(bare);
}

/// Returns true if the text has an accent, or consists of several words and begins like a sentence.
static bool _is_prose(const std::string& text)
{
    // std::regex compares bytes, and an accented letter has two in UTF-8. As alternatives they
    // match as a whole, whereas a set in square brackets would match single bytes.
    static const std::regex ACCENT("à|â|ä|é|è|ê|ë|î|ï|ô|ö|ù|û|ü|ç|œ|À|Â|Ä|É|È|Ê|Ë|Î|Ï|Ô|Ö|Ù|Û|Ü|Ç|Œ");
    // "Jouer maintenant" passes and "play now" doesn't. A digit equals its upper case, so "3
    // victoires" passes as well.
    const std::string first = text_part(text, 0, 1);
    return std::regex_search(text, ACCENT)
        || (trimmed(text).find(' ') != text.npos && upper(first) == first && text.find_first_of("_/") == text.npos);
}

Extraction::Extraction(const std::filesystem::path& root) : _root(root)
{
    // The order decides the order of the entries, and which line is noted for a text that occurs
    // in both folders.
    for (const char* folder : {"engine", "game"})
        if (std::filesystem::is_directory(root / folder))
            _walk(folder);
    // The back end composes texts, and the game splits them again to look them up.
    for (const char* folder : {"server", "tools"})
        if (std::filesystem::is_directory(root / folder))
            for (const auto& file : std::filesystem::recursive_directory_iterator(root / folder))
                if (file.path().extension() == ".cpp" || file.path().extension() == ".h")
                    find_code_texts(_content(file), [&](const CodeText& text) { _all.insert(text.text); });
}

/// Reads the files first, then the folders, each in the order of their names.
void Extraction::_walk(const std::filesystem::path& folder)
{
    // Search words for countries, and texts that only authors see.
    static constexpr std::string_view LEFT_OUT[] = {"country_catalog.cpp", "demo"};
    // A directory is listed in no particular order. The sets sort the paths, so the entries come
    // out in the same order on each machine.
    std::set<std::filesystem::path> files, folders;
    for (const auto& entry : std::filesystem::directory_iterator(_root / folder)) {
        // The tests apply to files and folders alike: a leading dot or "debug" anywhere in the
        // name leaves out the whole folder.
        const std::string name = entry.path().filename();
        if (!name.starts_with('.') && name.find("debug") == name.npos
            && std::ranges::find(LEFT_OUT, name) == std::end(LEFT_OUT))
            (entry.is_directory() ? folders : files).insert(folder / name);
    }
    for (const auto& file : files) {
        const std::string extension = file.extension();
        if (extension == ".h" || extension == ".cpp")
            _read_code(file, _content(_root / file));
        else if (extension == ".cfg")
            _read_record(file, _content(_root / file));
    }
    for (const auto& inner : folders)
        _walk(inner);
}

// Tells whether a text still occurs, either whole or, if it has "%s", in pieces. "Bravo %s, tu
// gagnes" needs "Bravo " and ", tu gagnes" to occur somewhere, not necessarily in the same string.
// An empty piece, as before a leading "%s", fits any string.
bool Extraction::has(const std::string& text) const
{
    constexpr int BEGINNING = 16; // the rest may be put together from elsewhere
    const auto stands = [&](const std::string& piece) {
        const std::string part = text_part(piece, 0, BEGINNING);
        return std::ranges::any_of(_all, [&](const std::string& other) { return other.find(part) != other.npos; });
    };
    return _all.contains(text) || (text.find("%s") != text.npos && std::ranges::all_of(split(text, "%s"), stands));
}

// Returns the entry for the text and creates it on first sight. Later finds only add their file
// and note, while `line` stays that of the first. Callers use the reference at once, before
// another push_back could move the entries.
Extraction::Entry& Extraction::_add(
    const std::string& french, const std::string& file, int line, const std::string& note)
{
    // emplace leaves a known text's index as it is; a new one gets the index that push_back is
    // about to fill.
    const auto [place, is_new] = _places.emplace(french, _entries.size());
    if (is_new)
        _entries.push_back({.french = french, .line = line});
    Entry& entry = _entries[place->second];
    const auto add_once = [](std::vector<std::string>& list, const std::string& text) {
        if (std::ranges::find(list, text) == list.end())
            list.push_back(text);
    };
    add_once(entry.files, file);
    if (!note.empty())
        add_once(entry.notes, note);
    return entry;
}

// ---------------------------------------------------------------------------------------------------------------------
// Records

void Extraction::_read_record(const std::string& file, std::string_view text)
{
    // Counts the file even if it can't be parsed.
    _record_files++;
    if (const auto sections = parse_config(text))
        _record_texts += _read_value(file, "", *sections);
}

/// Returns how many texts the value contains.
int Extraction::_read_value(const std::string& file, const std::string& name, const Json& value)
{
    static const std::set<std::string_view> READ{"display_name", "label", "description", "unlock_hint", "title_text",
        "title", "text", "theme_tagline", "short_title", "intro", "rule", "details", "why", "remember", "keywords",
        "situation", "conclusion", "say"};
    int found = 0;
    if (value.is_object())
        for (const auto& [inner, field] : value.items())
            found += _read_value(file, inner, field);
    else if (value.is_array())
        for (const Json& item : value)
            found += _read_value(file, name, item);
    else if (value.is_string()) {
        const auto text = value.get<std::string>();
        // Goes in before the test, so has() also finds strings in fields that players don't read.
        _all.insert(text);
        if (READ.contains(name) && _is_visible(text)) {
            _add(text, file, 0, name).is_for_players = true;
            // Counts each occurrence, so the total may exceed the number of entries.
            found++;
        }
    }
    return found;
}

// ---------------------------------------------------------------------------------------------------------------------
// Code

void Extraction::_read_code(const std::string& file, std::string_view code)
{
    _code_files++;
    find_code_texts(code, [&](const CodeText& text) { _sort_code_text(file, text); });
}

static bool _is_told_to_authors(const CodeText& text)
{
    static const std::regex TELLS("log_[a-z]+|_?fault|_?log|_?warn|_?dbg|print|static_assert|assert");
    // Looks at all surrounding calls, not just the innermost, so a text in
    // log_error(fmt::format("…")) counts. The whole name must match: "dialog" doesn't.
    return std::ranges::any_of(text.calls, [](const auto& call) { return std::regex_match(call.name, TELLS); });
}

/// Returns true if the text is passed to a function, or assigned to a member, that shows it.
static bool _is_shown(const CodeText& text)
{
    static const std::set<std::string_view> MEMBERS{"text", "tooltip", "placeholder", "title", "name", "confirm"};
    // The number is the argument's index from 0: for "ask", the third and fourth. Only the
    // innermost call is looked up, so set_text(filled("…")) isn't found here and has to pass as
    // prose instead.
    static const std::set<std::pair<std::string_view, int>> CALLS{{"set_text", 0}, {"set_tooltip", 0}, {"set_title", 0},
        {"set_placeholder", 0}, {"set_tag", 0}, {"set_price", 0}, {"set_header", 0}, {"set_actions", 0},
        {"set_actions", 1}, {"ask", 2}, {"ask", 3}, {"notify_local", 0}, {"notify_local", 1}, {"decorate_button", 1},
        {"add<Label>", 0}, {"add<Button>", 0}, {"add<TopBar>", 0}, {"add<Section>", 0}, {"add<SettingsSection>", 1},
        {"add_part<Label>", 2}, {"add_part<Button>", 2}, {"add_part<TopBar>", 2}, {"add_choice", 1}};
    return MEMBERS.contains(text.assigned_to)
        || (!text.calls.empty() && CALLS.contains({text.calls.back().name, text.calls.back().argument}));
}

/// Returns true for sentences for players. Those for authors contain "{}", and names of objects don't begin like a
/// sentence.
static bool _is_sentence(const std::string& text)
{
    // WORD wants three letters in a row, where \xC3 or \xC5 with the byte after it stands for one
    // accented letter. "Partie" passes, "OK" doesn't. The second pattern drops texts such as "JSON
    // file".
    static const std::regex WORD("([a-z]|[\xC3\xC5].){3}"), SHORT_FOR_MORE("^[A-Z]{3,} [a-z]");
    const std::string first = text_part(text, 0, 1);
    // Stricter than _is_prose: the first character must be a capital, so a digit won't do.
    return lower(first) != first && text.find('{') == text.npos && std::regex_search(text, WORD)
        && !std::regex_search(text, SHORT_FOR_MORE);
}

// Decides what becomes of a text in the code. Those in tr() are taken as they are. Of the rest,
// texts on controls come before those that merely read like prose, and whatever fits neither is
// dropped. The order matters, because each text is counted in one group.
void Extraction::_sort_code_text(const std::string& file, const CodeText& found)
{
    const std::string& text = found.text;
    // Comes before the tests, so has() also knows the texts that are dropped below.
    _all.insert(text);
    const bool is_lower = lower(text) == text;
    // Drops what has no letters, lower-case texts of one or two characters and names such as
    // "icon_small". A text behind "==" is compared, not shown.
    if (!_is_visible(text) || (text_length(text) <= 2 && is_lower)
        || (is_lower && text.find('_') != text.npos && text.find(' ') == text.npos) || found.is_in("tr_context")
        || found.is_compared)
        return;
    // Line breaks are escaped so that each text takes one line of the report.
    const std::string line = fmt::format("{}:{}\t{}", file, found.line, replaced(text, "\n", "\\n"));
    const bool is_format = found.is_in("filled") || found.is_in("format");
    if (found.is_in("tr")) {
        _looked_up++;
        _add(text, file, found.line).is_for_players = true;
        return;
    }
    if (_is_shown(found) && (!is_lower || _is_prose(text))) {
        // Only a fragment is known here, which couldn't be looked up as a whole. It goes to the
        // report but gets no entry.
        if (found.is_joined)
            return _joined.push_back(line);
        _shown++;
        _add(text, file, found.line).is_for_players = true;
    } else if (!_is_told_to_authors(found) && !text.starts_with('[') && _is_prose(text)) {
        _tail.push_back(line);
        _tail_by_file[file]++;
        // With |= a text that a record or tr() has already marked for players stays so, even if
        // this place alone wouldn't justify it.
        _add(text, file, found.line, "code").is_for_players |= _is_sentence(text) && !is_format;
    } else
        return;
    if (is_format) {
        _formatted.push_back(line);
        // Only texts that were just added get this far. For others, the [] of `_places` would
        // insert index 0 and mark the first entry.
        _entries[_places[text]].is_format = true;
    }
}

// Messages for the author ---------------------------------------------------------------------------------------------

std::string Extraction::summary() const
{
    const auto line = [](std::string_view label, const std::string& value) {
        return fmt::format("{:<22}: {}\n", label, value);
    };
    std::string text = line("Données (.cfg)", fmt::format("{} chaînes dans {} fichiers", _record_texts, _record_files))
        + line("Code (.h, .cpp)", fmt::format("{} fichiers lus", _code_files))
        + line("  tr()", fmt::format("{}", _looked_up)) + line("  posés sur contrôle", fmt::format("{}", _shown))
        + line("  formatées (%)", fmt::format("{}  → à envelopper dans tr()", _formatted.size()))
        + line("  concaténées (+)", fmt::format("{}  → à réécrire en format, non exportées", _joined.size()))
        + fmt::format("→ {} msgid UNIQUES dans le modèle\n\n", _entries.size())
        + fmt::format("Longue traîne : {} littéraux qui ressemblent à du texte visible, non captés "
                      "(--report=<fichier> pour la liste).\n",
            _tail.size());
    std::vector<std::pair<int, std::string>> most; // files with the same count stay sorted by name
    // The counts are negated so that an ascending sort puts the largest first: −7 comes before −3.
    for (const auto& [file, count] : _tail_by_file)
        most.emplace_back(-count, file);
    std::ranges::sort(most);
    constexpr std::size_t SHOWN = 12;
    for (const auto& [count, file] : most | std::views::take(SHOWN))
        text += fmt::format("  {:4}  {}\n", -count, file);
    return text;
}

std::string Extraction::report() const
{
    // The count stands in the heading, so an empty list still shows as (0). The extra line break
    // is left out then, as there is no last line to end.
    const auto part = [](std::string_view heading, const std::vector<std::string>& lines) {
        return fmt::format("# {} ({})\n{}{}", heading, lines.size(), fmt::join(lines, "\n"), lines.empty() ? "" : "\n");
    };
    return part("LONGUE TRAÎNE — littéraux ressemblant à du texte visible", _tail) + "\n"
        + part("FORMATÉES — à envelopper dans tr()", _formatted) + "\n"
        + part("CONCATÉNÉES — à réécrire en format", _joined);
}
