/*
 * Judges texts by their characters, their words and their likeness to web addresses. Insults and
 * staff titles are compared with whole words after case, accents and ASCII punctuation are
 * removed, while addresses are sought in the lower-case text, which still has its dots and
 * slashes.
 */
#include "server/accounts/public_words.h"
#include "engine/base/text.h"
#include <set>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

/// Returns the words without case and accents.
static std::vector<std::string> _words_of(std::string_view text)
{
    std::string plain = folded(text);
    // Negative values are bytes of other scripts in UTF-8 and stay as they are. "Admin_2" becomes
    // the words "admin" and "2".
    for (char& sign : plain)
        if (sign >= 0 && !std::isalnum(sign))
            sign = ' ';
    return split(plain, " ");
}

bool public_words::is_plain(std::string_view text)
{
    const auto signs = icu::UnicodeString::fromUTF8(icu::StringPiece(text.data(), int(text.size())));
    // Moves by whole characters, as some take two UTF-16 units. Non-spacing marks pass, since an
    // accent may follow its letter as a separate character.
    for (int i = 0; i < signs.length(); i = signs.moveIndex32(i, 1))
        if (const UChar32 sign = signs.char32At(i);
            sign != ' ' && !u_isalnum(sign) && u_charType(sign) != U_NON_SPACING_MARK)
            return false;
    return true;
}

static bool _is_address(const std::string& word)
{
    static constexpr const char* ENDINGS[] = {".com", ".fr", ".net", ".org", ".io", ".gg", ".me", ".tv", ".be", ".ch",
        ".ca", ".app", ".link", ".ly", ".xyz", ".info", ".shop"};
    const std::string host = word.substr(0, word.find('/'));
    return word.find("://") != word.npos || word.starts_with("www.")
        || std::ranges::any_of(ENDINGS, [&](const char* ending) { return host.ends_with(ending); });
}

bool public_words::is_forbidden(std::string_view text)
{
    // Entries must be lower-case and without accents, like the words they are compared with.
    // "violet" passes, as only whole words count.
    static const std::set<std::string_view> INSULTS{"batard", "batards", "bitch", "bougnoule", "connard", "connards",
        "connasse", "cunt", "encule", "encules", "faggot", "fdp", "fuck", "fucker", "hitler", "kkk", "nazi", "nazis",
        "negre", "negres", "nigga", "nigger", "niquer", "ntm", "pedale", "pede", "pedes", "porn", "porno", "pute",
        "putes", "salope", "salopes", "sexe", "tapette", "viol", "whore", "youpin"};
    return std::ranges::any_of(_words_of(text), [](const std::string& word) { return INSULTS.contains(word); })
        || std::ranges::any_of(split(lower(text), " "), _is_address);
}

bool public_words::is_reserved(std::string_view name)
{
    static const std::set<std::string_view> OFFICES{
        "admin", "administrateur", "moderateur", "moderation", "moderator", "officiel", "official", "staff"};
    // The second test searches the whole name, because a phrase with a space can't equal a single
    // word.
    return std::ranges::any_of(_words_of(name), [](const std::string& word) { return OFFICES.contains(word); })
        || folded(name).find("tamo ludo") != std::string::npos;
}
