/*
 * Loads the rulebook of a variant from its folder, once, and then answers lookups and searches
 * from memory. Lookups return pointers into the vectors that _load() fills, so those vectors must
 * not change afterwards. A search cuts the query into words and scores the entries, first with
 * exact matches and, if that finds nothing, with one wrong letter allowed. Queries and entries go
 * through the same normalize(), without which they wouldn't match.
 */
#include "game/table/rulebook/content/rulebook_catalog.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/assets.h"
#include "game/ludo/rules/rule_facts.h"
#include <map>

// ---------------------------------------------------------------------------------------------------------------------
// Loading

namespace {

// What cover.cfg holds. The order of `categories` becomes the order of the book, and each name is
// also the name of a file.
struct RulebookCover {
    std::string title;
    std::string small_words;
    std::vector<std::string> categories;

    void read(Record& from)
    {
        from.field("title", title);
        from.field("small_words", small_words);
        from.field("categories", categories);
    }
};

}

const RulebookCatalog& RulebookCatalog::for_variant(const std::string& variant)
{
    // References into a std::map stay valid when others are added, so callers may keep the result.
    // An unknown variant is stored too, as an empty catalog, and is reported only the first time.
    static std::map<std::string, RulebookCatalog> catalogs;
    const auto [place, is_new] = catalogs.try_emplace(variant);
    if (is_new)
        place->second._load(variant);
    return place->second;
}

/// Fills in texts that exist elsewhere: an entry about a place takes its name and text from `RuleFacts`, and an entry
/// without a title uses its rule as the title.
static void _complete(RulebookEntry& entry)
{
    // An entry with its own rule keeps it. Otherwise the place replaces both texts, even a title
    // that was set. This comes first, so that the title below can fall back on the new rule.
    if (entry.rule.empty())
        for (const RuleFacts::Place& place : RuleFacts::PLACES)
            if (place.id == entry.place) {
                entry.title = place.name;
                entry.rule = place.text;
            }
    if (entry.title.empty())
        entry.title = entry.rule;
}

void RulebookCatalog::_load(const std::string& variant)
{
    const std::string folder = "resources/rulebook/" + variant + "/";
    if (!assets::exists(folder + "cover.cfg"))
        return log_error("RulebookCatalog : variante inconnue « {} ».", variant);
    const auto cover = load_record<RulebookCover>(folder + "cover");
    title = cover.title;
    small_words = cover.small_words;
    for (auto& [id, example] : load_records<RulebookExample>(folder + "examples")) {
        example.id = id;
        all_examples.push_back(std::move(example));
    }
    for (const std::string& id : cover.categories) {
        // The same file is read twice: once for the fields of the category itself, then for its
        // entries. Ids come from the file name and the record names, not from fields.
        categories.push_back(load_record<RulebookCategory>(folder + id));
        categories.back().id = id;
        for (auto& [entry_id, entry] : load_records<RulebookEntry>(folder + id)) {
            entry.id = entry_id;
            entry.category = id;
            _complete(entry);
            entries.push_back(std::move(entry));
        }
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Lookup

template <class T> static const T* _find(const std::vector<T>& all, std::string_view id)
{
    // Gives the first match, or null if the id is unknown.
    const auto found = std::ranges::find(all, id, &T::id);
    return found == all.end() ? nullptr : &*found;
}

const RulebookCategory* RulebookCatalog::category(std::string_view id) const
{
    return _find(categories, id);
}

const RulebookEntry* RulebookCatalog::entry(std::string_view id) const
{
    return _find(entries, id);
}

const RulebookExample* RulebookCatalog::example(std::string_view id) const
{
    return _find(all_examples, id);
}

std::vector<const RulebookEntry*> RulebookCatalog::entries_of(std::string_view category) const
{
    std::vector<const RulebookEntry*> found;
    for (const RulebookEntry& entry : entries)
        if (entry.category == category)
            found.push_back(&entry);
    return found;
}

RulebookCatalog::Topic RulebookCatalog::resolve_topic(std::string_view topic) const
{
    // "category/entry" names both. If the category is unknown, the entry isn't looked up and both
    // stay null.
    if (const auto parts = split(topic, "/"); parts.size() == 2) {
        const RulebookCategory* found = category(parts[0]);
        return {found, found ? entry(parts[1]) : nullptr};
    }
    // A single id is tried as a category first, so a category wins over an entry with the same id.
    // An entry brings its category along; an unknown id gives an empty topic.
    if (const RulebookCategory* found = category(topic))
        return {found};
    const RulebookEntry* found = entry(topic);
    return found ? Topic{category(found->category), found} : Topic();
}

// ---------------------------------------------------------------------------------------------------------------------
// Search

std::string RulebookCatalog::normalize(std::string_view text)
{
    std::string plain = folded(text);
    // Apostrophes and hyphens become spaces, so "l'arrivée" counts as two words.
    for (const char* sign : {"’", "'", "«", "»", "-"})
        plain = replaced(plain, sign, " ");
    return plain;
}

static bool _is_number(std::string_view word)
{
    return !word.empty() && std::ranges::all_of(word, [](char c) { return c >= '0' && c <= '9'; });
}

static std::vector<std::string> _words(std::string_view query)
{
    std::string text = RulebookCatalog::normalize(query);
    for (const char* sign : {",", ".", ":", ";", "?", "!", "(", ")", "…"})
        text = replaced(text, sign, " ");
    std::vector<std::string> words = split(text, " ");
    // Drops single letters and the empty pieces between two spaces, but keeps digits: "6" is worth
    // searching for in rules.
    std::erase_if(words, [](const std::string& word) { return text_length(word) < 2 && !_is_number(word); });
    // Ignores the plural: "barrières" also finds "barrière".
    for (std::string& word : words)
        if (word.size() > 3 && word.ends_with('s'))
            word.pop_back();
    return words;
}

/// True if `word` begins with what was typed, apart from one letter that is wrong, missing, doubled or swapped with its
/// neighbour.
static bool _begins_nearly(std::string_view word, std::string_view typed)
{
    // The length of the common beginning. The checks below compare what follows it, skipping a
    // letter in both (wrong), in `typed` (one too many) or in `word` (one missing). For "barriere"
    // and "bariere" it is 3, and skipping the second "r" leaves "iere" in both. The last check is
    // for swapped letters, as in "poin" for "pion".
    const auto same = std::size_t(std::ranges::mismatch(word, typed).in2 - typed.begin());
    const auto after = [same](std::string_view text, std::size_t count) {
        // substr() throws beyond the end, hence the limit.
        return text.substr(std::min(same + count, text.size()));
    };
    return after(word, 1).starts_with(after(typed, 1)) || after(word, 0).starts_with(after(typed, 1))
        || after(word, 1).starts_with(after(typed, 0))
        || (after(word, 0).size() > 1 && after(typed, 0).size() > 1 && word[same] == typed[same + 1]
            && word[same + 1] == typed[same] && after(word, 2).starts_with(after(typed, 2)));
}

static bool _has(const std::string& text, const std::string& word, bool is_forgiving)
{
    // Finds the word inside longer ones too, so "pion" also finds "pions".
    if (text.find(word) != text.npos)
        return true;
    // Numbers must match exactly, since one changed digit makes a different number.
    return is_forgiving && !_is_number(word)
        && std::ranges::any_of(split(text, " "), [&](const std::string& other) { return _begins_nearly(other, word); });
}

std::string RulebookCatalog::_searchable_text(const RulebookEntry& entry) const
{
    std::string text;
    // The space keeps the last word of a part apart from the first word of the next.
    const auto add = [&text](std::string_view part) { text += RuleFacts::format(part) + " "; };
    for (const std::string& part : {entry.title, entry.rule, entry.why, entry.remember, entry.keywords})
        add(part);
    for (const std::string& detail : entry.details)
        add(detail);
    for (const std::string& id : entry.examples)
        if (const RulebookExample* shown = example(id))
            add(shown->title);
    return normalize(text);
}

// Strictly, an entry must contain every word; when forgiving, one is enough. Without words,
// nothing is found.
std::vector<RulebookCatalog::Result> RulebookCatalog::_search(const Question& question, bool is_forgiving) const
{
    std::vector<Result> results;
    for (const RulebookEntry& entry : entries) {
        const std::string all = _searchable_text(entry);
        const std::string title = normalize(RuleFacts::format(entry.title));
        const std::string keywords = normalize(RuleFacts::format(entry.keywords));
        int score = 0;
        std::size_t found = 0;
        for (const std::string& word : question.words) {
            const auto is_in = [&](const std::string& text) { return _has(text, word, is_forgiving); };
            if (!is_in(all))
                continue;
            found++;
            // A word counts 1 anywhere, 3 more in the title and 2 more in the keywords: 6 if it is
            // in both, 1 if it is only in the details.
            score += 1 + 3 * is_in(title) + 2 * is_in(keywords);
        }
        if (found == 0 || (found < question.words.size() && !is_forgiving))
            continue;
        // Small words never decide whether an entry is found. They only add a point each, for an
        // exact match in the title or keywords.
        for (const std::string& word : question.small_words)
            score += _has(title, word, false) || _has(keywords, word, false);
        results.push_back({&entry, score});
    }
    // Best score first. Equal scores are ordered by address, which within one vector is the order
    // of the book.
    std::ranges::sort(results, {}, [](const Result& result) { return std::pair(-result.score, result.entry); });
    return results;
}

std::vector<RulebookCatalog::Result> RulebookCatalog::search(std::string_view query) const
{
    Question question{_words(query), {}};
    const auto all_small = _words(RuleFacts::format(small_words));
    // Moves the small words to the end; `small` is that part. The list of small words went through
    // _words() as well, so both sides have lost their accents and plurals in the same way.
    const auto small = std::ranges::partition(
        question.words, [&](const std::string& word) { return std::ranges::find(all_small, word) == all_small.end(); });
    // If there are only small words, search for them.
    if (small.begin() != question.words.begin()) {
        question.small_words.assign(small.begin(), small.end());
        question.words.erase(small.begin(), small.end());
    }
    if (auto results = _search(question, false); !results.empty())
        return results;
    // With one letter changed, short words could match anything.
    std::erase_if(question.words, [](const std::string& word) { return text_length(word) < 4 && !_is_number(word); });
    auto results = _search(question, true);
    // Drops weak guesses with less than half of the best score: if the best is 7, then 4 stays and
    // 3 goes. The results are sorted, so the first one is the best.
    std::erase_if(results,
        [best = results.empty() ? 0 : results[0].score](const Result& result) { return result.score * 2 < best; });
    return results;
}
