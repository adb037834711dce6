/*
 * Names, validates and searches countries by their two-letter codes. ICU supplies the French and
 * English names, which a table of nicknames corrects and extends. `_countries` joins both once and
 * also stores simplified forms of the names, made with `fold`. `search` simplifies the query in
 * the same way, so accents, capitals and hyphens make no difference, and ranks the codes that
 * `_sorted_codes` has put in order for the current language.
 */
#include "game/shared/identity/country_catalog.h"
#include "engine/base/translation.h"
#include <array>
#include <map>
#include <set>
#include <unicode/locid.h>

/// All codes that ISO 3166-1 assigns.
static constexpr std::string_view CODES =
    "AD AE AF AG AI AL AM AO AQ AR AS AT AU AW AX AZ BA BB BD BE BF BG BH BI BJ BL BM BN BO BQ BR BS BT BV BW BY "
    "BZ CA CC CD CF CG CH CI CK CL CM CN CO CR CU CV CW CX CY CZ DE DJ DK DM DO DZ EC EE EG EH ER ES ET FI FJ FK "
    "FM FO FR GA GB GD GE GF GG GH GI GL GM GN GP GQ GR GS GT GU GW GY HK HM HN HR HT HU ID IE IL IM IN IO IQ IR "
    "IS IT JE JM JO JP KE KG KH KI KM KN KP KR KW KY KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MF MG MH MK "
    "ML MM MN MO MP MQ MR MS MT MU MV MW MX MY MZ NA NC NE NF NG NI NL NO NP NR NU NZ OM PA PE PF PG PH PK PL PM "
    "PN PR PS PT PW PY QA RE RO RS RU RW SA SB SC SD SE SG SH SI SJ SK SL SM SN SO SR SS ST SV SX SY SZ TC TD TF "
    "TG TH TJ TK TL TM TN TO TR TT TV TW TZ UA UG UM US UY UZ VA VC VE VG VI VN VU WF WS YE YT ZA ZM ZW";

namespace {

/// The usual name of a country where the platform's French name is a different one, and more words to find it by.
struct Nickname {
    // An empty `name` keeps the platform's French name. `aliases` only serve the search and are
    // never displayed.
    std::string_view code, name, aliases;
};

struct Country {
    std::string french, english;
    std::string name, words; ///< for searching, simplified: the French name, and all other names
};

}

// Each code must also be in `CODES`, because `_countries` uses the entry it finds without a check.
// A `name` replaces the platform's name for the search too, so the replaced one must be among the
// aliases if players should still find it, as with "Guyane française".
static constexpr Nickname NICKNAMES[] = {
    {"AE", "", "EAU Dubaï"},
    {"BQ", "", "Bonaire Saint-Eustache Saba"},
    {"BY", "", "Bélarus"},
    {"CA", "", "Québec"},
    {"CD", "République démocratique du Congo", "RDC Congo-Kinshasa Zaïre"},
    {"CF", "", "Centrafrique"},
    {"CG", "Congo", "Congo-Brazzaville République du Congo"},
    {"CZ", "", "République tchèque"},
    {"FK", "", "Falkland"},
    {"GB", "", "Angleterre Grande-Bretagne Écosse Pays de Galles Irlande du Nord UK"},
    {"GF", "Guyane", "Guyane française"},
    {"GS", "Géorgie du Sud-et-les îles Sandwich du Sud", ""},
    {"HK", "Hong Kong", ""},
    {"KN", "", "Saint-Kitts-et-Nevis"},
    {"MO", "Macao", ""},
    {"MU", "", "Île Maurice"},
    {"NL", "", "Hollande"},
    {"PF", "", "Tahiti"},
    {"PS", "Palestine", ""},
    {"RE", "", "Réunion"},
    {"SH", "", "Ascension Tristan da Cunha"},
    {"SV", "", "El Salvador"},
    {"SX", "Sint Maarten", "Saint-Martin partie néerlandaise"},
    {"SZ", "", "Swaziland"},
    {"TF", "", "TAAF Kerguelen"},
    {"TL", "", "Timor-Leste"},
    {"US", "", "USA Amérique"},
    {"VA", "Vatican", "Saint-Siège"},
    {"VN", "", "Vietnam"},
};

bool CountryCatalog::is_iso(std::string_view code)
{
    if (code.size() != 2 || code[0] < 'A' || code[1] < 'A') // " A" would match between two codes
        return false;
    // Codes are separated by spaces, so two characters without a space can only match a whole
    // code.
    return CODES.find(code) != CODES.npos;
}

bool CountryCatalog::is_valid(std::string_view code)
{
    return code == INTERNATIONAL || is_iso(code);
}

std::string CountryCatalog::normalize(std::string_view raw)
{
    // " fr " becomes "FR" before the check, since `is_valid` accepts capitals only.
    const std::string code = upper(trimmed(raw));
    return is_valid(code) ? code : "";
}

std::string CountryCatalog::fold(std::string_view text)
{
    std::string plain = folded(text);
    // Apostrophes vanish, which joins the parts of a word, while the other signs become spaces and
    // separate words.
    for (const auto& [letters, with] :
        {std::pair("'", ""), {"’", ""}, {"-", " "}, {"(", " "}, {")", " "}, {",", " "}, {".", " "}})
        plain = replaced(plain, letters, with);
    // Leaves exactly one space between words and none at the ends. `search` relies on this when it
    // looks for a space followed by the query.
    std::string words;
    for (const std::string& word : split(plain, " "))
        if (!word.empty())
            words += (words.empty() ? "" : " ") + word;
    return words;
}

// ---------------------------------------------------------------------------------------------------------------------
// Names

static std::string _platform_name(const std::string& code, const icu::Locale& language)
{
    icu::UnicodeString name;
    // A locale without a language, only with a country, is enough to ask ICU for the name of that
    // country.
    icu::Locale("", code.c_str()).getDisplayCountry(language, name);
    std::string text;
    // ICU may write a typographic apostrophe. The plain one keeps the names uniform with those in
    // this file.
    return replaced(name.toUTF8String(text), "’", "'");
}

static const std::map<std::string, Country, std::less<>>& _countries()
{
    static const auto COUNTRIES = [] {
        std::map<std::string, Country, std::less<>> countries;
        for (const std::string& code : split(CODES, " "))
            countries[code] = {
                _platform_name(code, icu::Locale::getFrench()), _platform_name(code, icu::Locale::getEnglish())};
        // Has no English name, so `display_name` translates the French one instead.
        countries[std::string(CountryCatalog::INTERNATIONAL)] = {"International", "", "", "monde globe"};
        for (const auto& [code, name, aliases] : NICKNAMES) {
            Country& country = countries.find(code)->second;
            if (!name.empty())
                country.french = name;
            // The space keeps the last alias apart from the English name that the next loop
            // appends.
            country.words = CountryCatalog::fold(aliases) + " ";
        }
        // Must come after the nicknames, so that `name` is made from the corrected French name.
        for (auto& [code, country] : countries) {
            country.name = CountryCatalog::fold(country.french);
            country.words += CountryCatalog::fold(country.english);
        }
        return countries;
    }();
    return COUNTRIES;
}

static bool _is_french()
{
    return locale().starts_with("fr");
}

std::string CountryCatalog::display_name(std::string_view code)
{
    const auto found = _countries().find(code);
    if (found == _countries().end())
        return "";
    const auto& [french, english, name, words] = found->second;
    if (_is_french())
        return french;
    // Players in any language but French see the English name. Only INTERNATIONAL goes through the
    // translation.
    return english.empty() ? tr(french) : english;
}

/// Returns all codes, sorted by their names in the player's language.
static const std::vector<std::string>& _sorted_codes()
{
    // One order for French and one for all other languages, each filled when it is first needed. A
    // change of language therefore just selects the other list.
    static std::array<std::vector<std::string>, 2> orders;
    std::vector<std::string>& order = orders[_is_french()];
    if (order.empty()) {
        // The set sorts by the simplified name, so that "É" stands with "E" and not after "Z". The
        // code in the pair keeps two countries apart even if their names were equal.
        std::set<std::pair<std::string, std::string>> by_name;
        for (const std::string& code : split(CODES, " "))
            by_name.emplace(CountryCatalog::fold(CountryCatalog::display_name(code)), code);
        for (const auto& [name, code] : by_name)
            order.push_back(code);
    }
    return order;
}

std::vector<std::string> CountryCatalog::search(std::string_view query, bool include_international)
{
    // From the best match to none. The values are also the indices of the groups in `found`.
    enum { EXACT, BEGINNING, WORD, INSIDE, NOWHERE };
    const std::string wanted = fold(query);
    const auto rank = [&](const std::string& code) {
        const Country& country = _countries().find(code)->second;
        const auto holds = [&](const std::string& part) {
            // The space in front lets the first word match as the beginning of a word too, like
            // the others.
            return (" " + country.name).find(part) != std::string::npos
                || (" " + country.words).find(part) != std::string::npos;
        };
        // The first condition that holds decides. "congo" is the BEGINNING of the name of CG, but
        // only a WORD in "republique democratique du congo" of CD. An empty query is the beginning
        // of every name, so all countries land in one group and stay sorted by name.
        return wanted == lower(code)           ? EXACT
            : country.name.starts_with(wanted) ? BEGINNING
            : holds(" " + wanted)              ? WORD
            : holds(wanted)                    ? INSIDE
                                               : NOWHERE;
    };
    std::array<std::vector<std::string>, NOWHERE + 1> found;
    // Added before the countries, so it leads its group and comes first for an empty query.
    if (include_international)
        found[rank(std::string(INTERNATIONAL))].emplace_back(INTERNATIONAL);
    // The codes arrive sorted by name, and appending keeps that order within each group.
    for (const std::string& code : _sorted_codes())
        found[rank(code)].push_back(code);
    std::vector<std::string> codes;
    // Stops before NOWHERE, which drops the countries that don't match.
    for (int i = EXACT; i < NOWHERE; i++)
        codes.insert(codes.end(), found[std::size_t(i)].begin(), found[std::size_t(i)].end());
    return codes;
}

std::string CountryCatalog::country_from_locale(std::string_view locale)
{
    std::vector<std::string> parts = split(replaced(locale, "-", "_"), "_");
    std::erase(parts, "");
    // Starts after the language, which often has two letters itself: "fr" alone names no country.
    // In "zh-Hans-CN" the script "Hans" is skipped for its length and "CN" is taken.
    for (std::size_t i = 1; i < parts.size(); i++)
        if (text_length(parts[i]) == 2)
            return is_iso(upper(parts[i])) ? upper(parts[i]) : "";
    return "";
}
