// Keeps the translations of all modules up to date with the texts that players read.
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "tools/extract_translations/catalogue.h"
#include "tools/extract_translations/extraction.h"
#include <numeric>
#include <regex>

namespace {

constexpr const char* HELP =
    R"(Keeps the translations up to date with the texts of the game, which are written in French.

    ./tool.sh extract_translations    adds missing texts to each module's en.po, where you translate them

    --check          changes nothing, and exits with 1 if a translation is missing or invalid
    --report=FILE    also lists texts in the code that might be meant for players

build/translations/messages.pot contains all texts, as a template for further languages.
)";
// Like every path here, this one is relative, so the tool has to run in the project's root folder.
constexpr const char* TEMPLATE = "build/translations/messages.pot";
// Each name is also a file name: "en" stands for the en.po of a module. A further name makes main
// check or complete the catalogues of that language as well.
constexpr const char* LANGUAGES[] = {"en"};

/// All catalogues of one language, by their files. The game reads them as one.
using Catalogues = std::map<std::filesystem::path, Catalogue>;

// Passes on whether the file was written, which main turns into the exit code.
bool _write(const std::filesystem::path& path, const std::string& text)
{
    // A bare file name such as "report.txt" has an empty parent path, so the current folder stands
    // in for it.
    return Folder(path.has_parent_path() ? path.parent_path() : ".").write(path.filename().string(), text);
}

// Finds the catalogues by their file name alone, at any depth. A module without one is simply
// absent here, and _complete creates it when the module needs it. The paths begin with the folder
// names below, as those that _complete builds do; otherwise the same file would appear under two
// keys.
Catalogues _read_catalogues(const std::string& language)
{
    Catalogues all;
    // A folder that does not exist is skipped, because the iterator would throw on it.
    for (const char* folder : {"engine", "game", "tools/gallery"})
        if (std::filesystem::is_directory(folder))
            for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
                if (file.path().filename() == language + ".po")
                    if (const auto text = Folder(file.path().parent_path()).read(language + ".po"))
                        all.emplace(file.path(), Catalogue(*text));
    return all;
}

// ---------------------------------------------------------------------------------------------------------------------
// The template

std::string _comments(const Extraction::Entry& entry)
{
    // Keeps the comments short for texts that occur in many places. With nine files, six are named
    // and the next line says "(+3 autres fichiers)".
    constexpr std::size_t MAX_REFS = 6, MAX_NOTES = 4;
    // Asking a span for more elements than it has is undefined, hence the smaller of the two
    // numbers.
    const auto first = [](const std::vector<std::string>& list, std::size_t most) {
        return std::span(list).first(std::min(list.size(), most));
    };
    std::string text = fmt::format("#: {}\n", fmt::join(first(entry.files, MAX_REFS), " "));
    if (entry.files.size() > MAX_REFS)
        text += fmt::format("#. (+{} autres fichiers)\n", entry.files.size() - MAX_REFS);
    if (!entry.notes.empty())
        text += fmt::format(
            "#. {}{}\n", fmt::join(first(entry.notes, MAX_NOTES), ", "), entry.notes.size() > MAX_NOTES ? " …" : "");
    if (entry.is_format)
        text += "#. À ENVELOPPER dans tr() : le texte est rempli sans avoir été traduit.\n";
    return text;
}

std::string _template(const Extraction& texts)
{
    std::string text = R"(# Tamo Ludo 3D — modèle de traduction (le FRANÇAIS est la clé).
# GÉNÉRÉ par tools/extract_translations : ne pas éditer à la main.
msgid ""
msgstr ""
"Project-Id-Version: Tamo Ludo 3D\n"
"MIME-Version: 1.0\n"
"Content-Type: text/plain; charset=UTF-8\n"
"Content-Transfer-Encoding: 8bit\n"
)";
    // The entries keep the order in which they were read, and each msgstr stays empty, since this
    // file is only a template.
    for (const Extraction::Entry& entry : texts.entries())
        text += "\n" + _comments(entry) + "msgid " + catalogue_text(entry.french) + "\nmsgstr \"\"\n";
    return text;
}

// ---------------------------------------------------------------------------------------------------------------------
// Each language

/// Returns the placeholders in their order, as the game fills them in, then the names in braces.
std::vector<std::string> _places(const std::string& text)
{
    // PLACE also matches "%%", so that its second half is not taken for the start of a
    // placeholder: in "50%% des" the rest "% d" would otherwise count as a number. Only the letter
    // at the end is kept, so "%d" and "%+d" are equal, as are "%f" and "%.1f".
    static const std::regex PLACE("%[-+ 0-9]*(\\.[0-9]+)?([sdf%])"), NAME("\\{[A-Z_]+\\}");
    std::vector<std::string> places, names;
    for (std::sregex_iterator at(text.begin(), text.end(), PLACE), end; at != end; ++at)
        if ((*at)[2] != "%")
            places.push_back((*at)[2]);
    // Names may change their order or be repeated in a translation, so each is kept once and
    // sorted. The placeholders above are filled in by position and must keep their order. "{NAME}
    // gagne %d" gives "d", "{NAME}".
    for (std::sregex_iterator at(text.begin(), text.end(), NAME), end; at != end; ++at)
        if (std::ranges::find(names, at->str()) == names.end())
            names.push_back(at->str());
    std::ranges::sort(names);
    places.insert(places.end(), names.begin(), names.end());
    return places;
}

// Compares the texts with all catalogues of one language. The constructor does all the work, so
// faults() is complete from the start. The catalogues are only needed while it runs, and main
// passes a temporary; the texts are kept by reference and must live as long as the check.
class Check {
public:
    Check(const Extraction& texts, const Catalogues& catalogues) : _texts(texts)
    {
        // The catalogues come first, because the search for missing translations below relies on
        // the _known that they fill.
        for (const auto& [path, catalogue] : catalogues) {
            for (const auto& [number, line] : catalogue.unreadable())
                _fault("{}:{} : le jeu ne sait pas lire cette ligne : {}", path.string(), number, line);
            for (const CatalogueBlock& block : catalogue.blocks())
                _take(path, block);
        }
        // An entry with an empty translation is only in _waiting, so it is still reported here as
        // not translated.
        for (const Extraction::Entry& entry : texts.entries())
            if (entry.is_for_players && !_known.contains(entry.french))
                _fault("{} : « {} » n'est pas traduit.", entry.place(), replaced(entry.french, "\n", "\\n"));
    }
    // Includes entries that wait for a translation, so that _complete does not add them a second
    // time.
    bool is_known(const std::string& french) const { return _known.contains(french) || _waiting.contains(french); }
    const std::vector<std::string>& faults() const { return _faults; }

private:
    struct Home {
        std::string translation, path;
    };
    template <class... Arguments> void _fault(fmt::format_string<Arguments...> form, Arguments&&... arguments)
    {
        _faults.push_back(fmt::format(form, std::forward<Arguments>(arguments)...));
    }
    void _take(const std::string& path, const CatalogueBlock& block)
    {
        // The header of a catalogue is a block with an empty key and is no text of the game.
        if (block.french.empty())
            return;
        // An empty translation has nothing to compare yet. It must not enter _known, or it would
        // pass as translated.
        if (block.translation.empty())
            return void(_waiting.insert(block.french));
        // Noted before the comparisons, so a translation with a fault is reported for that fault
        // and not also as missing.
        _known.insert(block.french);
        if (_places(block.french) != _places(block.translation))
            _fault(
                "{} : « {} » et « {} » n'ont pas les mêmes champs à remplir.", path, block.french, block.translation);
        if (!_texts.has(block.french))
            _fault("{} : « {} » n'est plus dans le jeu. Corrige la clé si le texte a changé, sinon retire-la.", path,
                block.french);
        // The first catalogue with this context and text sets the translation, and emplace leaves
        // it in place for later ones. Modules may repeat the same translation; only a different
        // one is a fault.
        const auto [home, is_new] =
            _homes.emplace(std::pair(block.context, block.french), Home{block.translation, path});
        if (!is_new && home->second.translation != block.translation)
            _fault("« {} » se dit « {} » dans {} et « {} » dans {}. Un texte n'a qu'une traduction ; tr_context en "
                   "distingue deux.",
                block.french, home->second.translation, home->second.path, block.translation, path);
    }

    const Extraction& _texts;
    std::map<std::pair<std::string, std::string>, Home> _homes;
    // A text can be in both sets, if one catalogue translates it and another does not yet.
    std::set<std::string> _known, _waiting;
    std::vector<std::string> _faults;
};

/// Adds new texts to the catalogue of their module. Removes untranslated entries whose text no longer exists.
bool _complete(const Extraction& texts, const std::string& language)
{
    Catalogues catalogues = _read_catalogues(language);
    // Judges the catalogues as they were read, before entries are dropped or added.
    const Check check(texts, catalogues);
    // The copy serves twice: its blocks can be walked while drop changes the catalogue itself, and
    // it shows at the end which files have changed.
    const Catalogues before = catalogues;
    for (auto& [path, catalogue] : catalogues)
        for (const CatalogueBlock& block : before.at(path).blocks())
            if (!texts.has(block.french))
                catalogue.drop(block.french);
    for (const Extraction::Entry& entry : texts.entries())
        if (entry.is_for_players && !check.is_known(entry.french)) {
            // The first file in which the text was read decides which module gets it, even if
            // others use it too.
            const auto file = std::filesystem::path(entry.files.front());
            // "game/belongings/shop/open.cpp" leads to "game/belongings/shop/en.po", and
            // "engine/ui/label.cpp" to "engine/ui/en.po". The path must have at least this many
            // folders.
            const int depth = *file.begin() == "game" ? 3 : 2; // the game's modules are grouped in layers
            const auto module_folder =
                std::accumulate(file.begin(), std::next(file.begin(), depth), std::filesystem::path(), std::divides());
            // An existing catalogue is kept and extended; a module without one starts from an
            // empty text.
            catalogues.try_emplace(module_folder / (language + ".po"), "").first->second.add(entry.french);
        }
    bool is_written = true;
    int waiting = 0;
    for (const auto& [path, catalogue] : catalogues) {
        // Leaves out the header, whose key is empty.
        const auto count = std::ranges::count_if(catalogue.blocks(),
            [](const CatalogueBlock& block) { return !block.french.empty() && block.translation.empty(); });
        waiting += int(count);
        // Both sides are compared in the form that text() gives them, so a run without changes
        // writes no catalogue.
        const auto old = before.find(path);
        if (old == before.end() || old->second.text() != catalogue.text())
            is_written &= _write(path, catalogue.text());
        if (count > 0)
            fmt::print("À traduire : {} — {}\n", path.string(), count);
    }
    if (waiting == 0)
        fmt::print("Tout est traduit ({}).\n", language);
    return is_written;
}

}

int main(int count, char** arguments)
{
    constexpr std::string_view REPORT = "--report=";
    bool is_check = false;
    std::string report;
    // Any unknown argument shows the help and exits with 1, while "--help" itself exits with 0,
    // because the comparison becomes the exit code.
    for (const std::string_view argument : std::span(arguments + 1, arguments + count))
        if (argument == "--check")
            is_check = true;
        else if (argument.starts_with(REPORT))
            report = argument.substr(REPORT.size());
        else
            return fmt::print("{}", HELP), argument != "--help";
    if (!std::filesystem::is_directory("game"))
        return fmt::print(stderr, "Aucun jeu ici : lance ./tool.sh extract_translations.\n"), 1;

    fmt::print("=== Extraction des textes d'interface ===\n\n");
    const Extraction texts(".");
    fmt::print("{}\n", texts.summary());
    // Without a report there is nothing that could fail. Here and below, "&=" still runs its right
    // side after a failure, so one file that cannot be written does not stop the others.
    bool is_well = report.empty() || _write(report, texts.report());
    if (!is_check)
        is_well &= _write(TEMPLATE, _template(texts));
    for (const char* language : LANGUAGES) {
        if (!is_check) {
            is_well &= _complete(texts, language);
            continue;
        }
        const Check check(texts, _read_catalogues(language));
        for (const std::string& fault : check.faults())
            fmt::print(stderr, "{}\n", fault);
        // The advice follows once after all faults of the language, not after each.
        if (!check.faults().empty())
            fmt::print(stderr,
                "./tool.sh extract_translations ajoute les textes manquants au {}.po de chaque module ; il reste à "
                "les y traduire. Si la traduction est identique au français, répète-la.\n",
                language);
        is_well &= check.faults().empty();
    }
    return is_well ? 0 : 1;
}
