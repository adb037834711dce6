#pragma once
#include "game/table/rulebook/content/rulebook_records.h"

/// The content of the rule book, in reading order.
///
/// A topic names a category, an entry, or an entry within a category: "des", "double_six", "des/double_six".
class RulebookCatalog {
public:
    /// Loaded on first use, then kept.
    static const RulebookCatalog& classic() { return for_variant("classic"); }
    static const RulebookCatalog& for_variant(const std::string& variant);

    std::string title;
    std::string small_words; ///< words of questions that say nothing about their subject, such as "comment"
    std::vector<RulebookCategory> categories;
    std::vector<RulebookEntry> entries;
    std::vector<RulebookExample> all_examples;

    /// Null if the id is unknown.
    const RulebookCategory* category(std::string_view id) const;
    const RulebookEntry* entry(std::string_view id) const;
    const RulebookExample* example(std::string_view id) const;
    std::vector<const RulebookEntry*> entries_of(std::string_view category) const;

    struct Topic {
        const RulebookCategory* category = nullptr; ///< null if the topic is unknown
        const RulebookEntry* entry = nullptr; ///< null if the topic is only a category
        explicit operator bool() const { return category; }
    };
    Topic resolve_topic(std::string_view topic) const;

    struct Result {
        const RulebookEntry* entry;
        int score;
    };
    /// Returns the entries that contain all words of the query except the small ones, the best first. If there are
    /// none, returns entries that contain some of the words, even with a wrong letter.
    std::vector<Result> search(std::string_view query) const;
    /// The text as it is searched: without case, accents, apostrophes and hyphens.
    static std::string normalize(std::string_view text);

private:
    struct Question {
        std::vector<std::string> words;
        std::vector<std::string> small_words; ///< not required, but they distinguish questions with similar wording
    };

    void _load(const std::string& variant);
    std::string _searchable_text(const RulebookEntry& entry) const;
    std::vector<Result> _search(const Question& question, bool is_forgiving) const;
};
