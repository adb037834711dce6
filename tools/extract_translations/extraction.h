#pragma once
#include "engine/base/json.h"
#include "tools/extract_translations/code_texts.h"
#include <filesystem>
#include <map>
#include <set>

/// All French texts that players can read, from the code and the records: the keys of every catalogue.
class Extraction {
public:
    struct Entry {
        std::string french;
        std::vector<std::string> files; ///< all files that contain the text, in the order in which they were read
        std::vector<std::string> notes; ///< "display_name"; "code" if the text was only recognised by its looks
        bool is_format = false; ///< filled in without a translation
        bool is_for_players = false; ///< certainly meant for players, so it needs a translation
        int line = 0; ///< in the first of `files`
        std::string place() const { return files.front() + (line > 0 ? ":" + std::to_string(line) : ""); }
    };

    /// Reads the game's folders below `root`.
    explicit Extraction(const std::filesystem::path& root);

    /// Returns the texts in the order in which they were read.
    const std::vector<Entry>& entries() const { return _entries; }
    /// Returns true if the text occurs anywhere, even in several pieces or as a word with another purpose.
    bool has(const std::string& text) const;

    /// Returns a summary of what has been read, for the author.
    std::string summary() const;
    /// Lists texts that only look as if they were for players, are filled in without a translation, or are joined by
    /// "+".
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
    std::map<std::string, std::size_t> _places; ///< the index in `_entries`
    std::set<std::string> _all;

    int _record_files = 0, _record_texts = 0, _code_files = 0, _looked_up = 0, _shown = 0;
    std::vector<std::string> _tail, _formatted, _joined; ///< such as "game/belongings/shop/open.cpp:12\tOffres"
    std::map<std::string, int> _tail_by_file;
};
