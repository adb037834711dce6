#include "engine/files/config_file.h"
#include <algorithm>

static std::string_view _trimmed(std::string_view text)
{
    constexpr std::string_view BLANKS = " \t\r";
    const auto first = text.find_first_not_of(BLANKS);
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
}

/// Returns the end of the value that begins at `start`: the end of the line, unless a bracket is still open there. A
/// bracket that is never closed is part of a text. The search for its end is then in vain, so the number of such
/// searches is limited.
static std::size_t _value_end(std::string_view text, std::size_t start, int& vain_searches)
{
    constexpr int MOST = 20;
    const std::size_t line_end = std::min(text.find('\n', start), text.size());
    int depth = 0;
    bool is_quoted = false;
    std::size_t i = start;
    for (; i < text.size(); i++) {
        const char c = text[i];
        if (c == '\n' && (is_quoted || depth <= 0 || vain_searches == MOST))
            break;
        if (is_quoted && c == '\\')
            i += text.substr(i + 1, 1) != "\n";
        else if (c == '"')
            is_quoted = !is_quoted;
        else if (!is_quoted)
            depth += (c == '{' || c == '[') - (c == '}' || c == ']');
    }
    if (!is_quoted && depth <= 0)
        return i;
    vain_searches += i > line_end;
    return line_end;
}

/// Returns the position of the equals sign between name and value. A quoted name may contain any character.
static std::size_t _equals_sign(std::string_view line)
{
    std::size_t i = 0;
    if (line.starts_with('"'))
        for (i = 1; i < line.size() && line[i] != '"'; i++)
            i += line[i] == '\\';
    return line.find('=', i);
}

static std::string _name_from(std::string_view text)
{
    if (text.starts_with('"'))
        if (const auto quoted = parse_json(text); quoted && quoted->is_string())
            return quoted->get<std::string>();
    return std::string(text);
}

/// Names are only quoted if they would be misread otherwise.
static std::string _name_text(const std::string& name)
{
    const bool is_plain = !name.empty() && name == _trimmed(name) && name.find_first_of("=[]\"\n\r;#") == name.npos;
    return is_plain ? name : to_text(name);
}

std::optional<Json> parse_config(std::string_view text, int* fault)
{
    Json sections = Json::object();
    std::string section;
    std::size_t start = 0;
    int vain_searches = 0;
    while (start < text.size()) {
        std::size_t end = std::min(text.find('\n', start), text.size());
        const std::string_view line = _trimmed(text.substr(start, end - start));
        const std::size_t equals = _equals_sign(line);
        if (line.empty() || line.starts_with(';') || line.starts_with('#'))
            ;
        else if (line.starts_with('[') && line.ends_with(']')) {
            section = _name_from(_trimmed(line.substr(1, line.size() - 2)));
            sections.emplace(section, Json::object());
        } else if (equals != line.npos && equals > 0) {
            const std::size_t value_start = std::size_t(line.data() - text.data()) + equals + 1;
            end = _value_end(text, value_start, vain_searches);
            const std::string_view value = _trimmed(text.substr(value_start, end - value_start));
            // People who edit a file by hand forget the quotes, so whatever isn't a valid value is a text.
            sections[section][_name_from(_trimmed(line.substr(0, equals)))] = parse_json(value).value_or(Json(value));
        } else {
            if (fault)
                *fault = 1 + int(std::ranges::count(text.substr(0, start), '\n'));
            return {};
        }
        start = end + 1;
    }
    return sections;
}

static std::string _values_text(const Json& values)
{
    std::string text;
    for (const auto& [key, value] : values.items())
        text += _name_text(key) + "=" + to_text(value) + "\n";
    return text;
}

std::string config_text(const Json& sections)
{
    std::string text = _values_text(dictionary_in(sections, ""));
    for (const auto& [name, values] : sections.items())
        if (!name.empty())
            text += (text.empty() ? "[" : "\n[") + _name_text(name) + "]\n" + _values_text(values);
    return text;
}

ConfigFile::ConfigFile(std::string path, const Folder& folder)
    : _folder(folder),
      _path(std::move(path)),
      _sections(Json::object())
{
    const auto text = _folder.read(_path);
    if (!text)
        return;
    if (auto sections = parse_config(*text))
        _sections = std::move(*sections);
    else
        _folder.set_aside(_path);
}

bool ConfigFile::save() const
{
    return _folder.write(_path, config_text(_sections));
}

std::vector<std::string> ConfigFile::section_names() const
{
    std::vector<std::string> names;
    for (const auto& [name, values] : _sections.items())
        names.push_back(name);
    return names;
}

void ConfigFile::set(std::string_view section, std::string_view key, Json value)
{
    _sections[std::string(section)][std::string(key)] = std::move(value);
}

void ConfigFile::remove(std::string_view section, std::string_view key)
{
    if (const auto found = _sections.find(section); found != _sections.end())
        found->erase(key);
}
