#pragma once
#include "game/table/rulebook/content/rulebook_records.h"

/// All that the rule book says, in the order in which it says it.
///
/// A topic names a category, an entry, or an entry within a category: "des", "double_six", "des/double_six".
class RulebookCatalog {
public:
    /// Read when it is first asked for, then kept.
    static const RulebookCatalog& classic() { return for_variant("classic"); }
    static const RulebookCatalog& for_variant(const std::string& variant);

    std::string title;
    std::string small_words; ///< of questions: they say nothing of what is asked about
    std::vector<RulebookCategory> categories;
    std::vector<RulebookEntry> entries;
    std::vector<RulebookExample> examples;

    /// Nothing for an id that there is not.
    const RulebookCategory* category(std::string_view id) const;
    const RulebookEntry* entry(std::string_view id) const;
    const RulebookExample* example(std::string_view id) const;
    std::vector<const RulebookEntry*> entries_of(std::string_view category) const;

    struct Topic {
        const RulebookCategory* category = nullptr; ///< nothing when the topic is unknown
        const RulebookEntry* entry = nullptr; ///< nothing when it names a category alone
        explicit operator bool() const { return category; }
    };
    Topic resolve_topic(std::string_view topic) const;

    struct Result {
        const RulebookEntry* entry;
        int score;
    };
    /// The entries that hold every word of the query but the small ones, the best first. When there is none, those that
    /// hold some of them, be it with a wrong letter.
    std::vector<Result> search(std::string_view query) const;
    /// The text as it is searched: without case, accents, apostrophes and hyphens.
    static std::string normalize(std::string_view text);

private:
    struct Question {
        std::vector<std::string> words;
        std::vector<std::string> small_words; ///< need not be found, but tell questions that are put alike
    };

    void _load(const std::string& variant);
    std::string _searchable_text(const RulebookEntry& entry) const;
    std::vector<Result> _search(const Question& question, bool is_forgiving) const;
};
