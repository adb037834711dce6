#pragma once
#include "engine/files/folder.h"

/// Sections of named values, stored as text that people can read and edit:
///
///     [audio]
///     music_volume=0.8
///
/// A value is a boolean, an integer, a real number, a text, a list or a dictionary, written as in JSON. Sections and
/// keys that the program doesn't know are kept when the file is written. Use the lenient readers of json.h to read a
/// section:
///
///     ConfigFile settings("settings.cfg");
///     const double volume = real_in(settings.section("audio"), "music_volume", 0.8);
class ConfigFile {
public:
    /// Reads the file. There are no sections if it doesn't exist or is unread (see Folder). A damaged file is set
    /// aside.
    explicit ConfigFile(std::string path, const Folder& folder = user_folder());
    bool save() const;

    /// Returns all values of a section in their order, or an empty dictionary if there is no such section.
    const Json& section(std::string_view name) const { return dictionary_in(_sections, name); }
    std::vector<std::string> section_names() const;
    bool has(std::string_view section, std::string_view key) const { return this->section(section).contains(key); }
    void set(std::string_view section, std::string_view key, Json value);
    void remove(std::string_view section, std::string_view key);
    void remove_section(std::string_view section) { _sections.erase(section); }

private:
    Folder _folder;
    std::string _path;
    Json _sections;
};

/// Parses the text of such a file into a dictionary of sections; "" holds the values before the first heading. Returns
/// nullopt if `text` is invalid; `fault` is then the number of the invalid line.
std::optional<Json> parse_config(std::string_view text, int* fault = nullptr);
std::string config_text(const Json& sections);
