#pragma once
#include "engine/files/folder.h"

/// Sections of named values, kept as text that people can read and mend:
///
///     [audio]
///     music_volume=0.8
///
/// A value is a boolean, a whole number, a real, a text, a list or a dictionary, written as in JSON. Sections and keys
/// that the program does not know survive a rewrite. The lenient readers of json.h serve for a section:
///
///     ConfigFile settings("settings.cfg");
///     const double volume = real_in(settings.section("audio"), "music_volume", 0.8);
class ConfigFile {
public:
    /// Reads the file; empty when there is none or it is unread (see Folder). A damaged one is set aside.
    explicit ConfigFile(std::string path, const Folder& folder = user_folder());
    bool save() const;

    /// All values of a section, in their order; an empty dictionary when there is none.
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

/// The text form on its own: a dictionary of sections, "" holding what stands before the first heading. Nothing when
/// `text` is no such file; `fault` then gets the number of the line that spoils it.
std::optional<Json> parse_config(std::string_view text, int* fault = nullptr);
std::string config_text(const Json& sections);
