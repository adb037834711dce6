#pragma once
#include "engine/base/json.h"
#include "tools/texts/code_texts.h"
#include <filesystem>
#include <map>
#include <set>

/// All French texts that players can read, as they stand in code and records: the keys of every catalogue.
class Extraction {
public:
    struct Entry {
        std::string french;
        std::vector<std::string> files; ///< all that hold it, in the order met
        std::vector<std::string> notes; ///< "display_name", or "code" when only its look says that it is for players
        bool is_format = false; ///< filled without being looked up
        bool is_for_players = false; ///< beyond doubt: it needs a translation
        int line = 0; ///< in the first of its files
        std::string place() const { return files.front() + (line > 0 ? ":" + std::to_string(line) : ""); }
    };

    /// Reads the folders of the game below `root`.
    explicit Extraction(const std::filesystem::path& root);

    /// In the order met.
    const std::vector<Entry>& entries() const { return _entries; }
    /// It stands somewhere, if only as a word that could be anything, or in pieces.
    bool has(const std::string& text) const;

    /// What has been read, for the author.
    std::string summary() const;
    /// Texts that only look like those for players, are filled without being looked up, or are put together by "+".
    std::string report() const;

private:
    void _walk(const std::filesystem::path& folder);
    void _read_code(const std::string& file, std::string_view code);
    void _read_record(const std::string& file, std::string_view text);
    int _read_value(const std::string& file, const std::string& name, const Json& value);
    void _sort_code_text(const std::string& file, const CodeText& text);
    Entry& _add(const std::string& french, const std::string& file, int line, const std::string& note = "");

    std::filesystem::path _root;
    std::vector<Entry> _entries;
    std::map<std::string, std::size_t> _places; ///< in `_entries`
    std::set<std::string> _all;

    int _record_files = 0, _record_texts = 0, _code_files = 0, _looked_up = 0, _shown = 0;
    std::vector<std::string> _tail, _formatted, _joined; ///< "game/belongings/shop/open.cpp:12\tOffres"
    std::map<std::string, int> _tail_by_file;
};
