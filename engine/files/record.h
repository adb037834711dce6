#pragma once
#include "engine/base/geometry.h"
#include "engine/base/json.h"
#include <array>
#include <limits>
#include <string>
#include <vector>

/// Reads the fields of a data record into a struct. Missing and invalid fields keep the struct's defaults. For an
/// invalid one, a warning names the file and the field.
///
///     struct HopTuning {
///         double height = 0.2;
///         int bounces = 1;
///         void read(Record& from)
///         {
///             from.field("height", height);
///             from.field("bounces", bounces, 0, 5);
///         }
///     };
///     const auto tuning = load_record<HopTuning>("resources/board/hop_tuning");
///
/// A record is a file of `assets` in the format of ConfigFile, with one `name = value` per line. Its path is given
/// without ".cfg". It may contain lists, colours as "#rrggbb", vectors as [1, 2, 3], and dictionaries, which are
/// records as well.
class Record {
public:
    Record(std::string path, const Json& fields) : _path(std::move(path)), _fields(fields) { }

    void field(const char* name, bool& value);
    void field(const char* name, int& value, int least = std::numeric_limits<int>::min(),
        int most = std::numeric_limits<int>::max());
    void field(const char* name, std::int64_t& value);
    void field(const char* name, double& value, double least = -1e300, double most = 1e300);
    void field(const char* name, float& value, double least = -1e30, double most = 1e30);
    void field(const char* name, std::string& value);
    void field(const char* name, Color& value);
    void field(const char* name, Vec2& value);
    void field(const char* name, Vec3& value);
    void field(const char* name, Json& value);
    /// Reads an enumerator by its name. `names` has the order of the enumerators' values, which start at 0.
    template <class Enumeration>
        requires std::is_enum_v<Enumeration>
    void field(const char* name, Enumeration& value, std::initializer_list<const char*> names)
    {
        value = Enumeration(_choice(name, int(value), names));
    }
    /// Reads a dictionary, which is a record of its own.
    template <class Part>
        requires requires(Part part, Record& record) { part.read(record); }
    void field(const char* name, Part& part)
    {
        if (const Json* fields = _take(name, Json::value_t::object, "un dictionnaire")) {
            Record inner(_path + " : " + name, *fields);
            part.read(inner);
            inner._report_unknown();
            _faults.insert(_faults.end(), inner._faults.begin(), inner._faults.end());
        }
    }
    /// Reads a list of any of these types.
    template <class Item> void field(const char* name, std::vector<Item>& items)
    {
        const Json* list = _take(name, Json::value_t::array, "une liste");
        if (!list)
            return;
        items.clear();
        for (std::size_t i = 0; i < list->size(); i++) {
            const std::string place = std::string(name) + "[" + std::to_string(i) + "]";
            Json fields = Json::object();
            fields[place] = (*list)[i];
            Record inner(_path, fields);
            Item item{};
            inner.field(place.c_str(), item);
            items.push_back(std::move(item));
            _faults.insert(_faults.end(), inner._faults.begin(), inner._faults.end());
        }
    }

    /// Where the record was read from, for messages.
    const std::string& path() const { return _path; }
    /// Reports a violation of the record's own rules: "« prix » doit…".
    void fault(std::string text);
    const std::vector<std::string>& faults() const { return _faults; }

    /// Reads all fields of `record` and reports unknown ones.
    template <class T> void read_into(T& record)
    {
        record.read(*this);
        _report_unknown();
    }

private:
    const Json* _find(const char* name);
    const Json* _take(const char* name, Json::value_t kind, const char* wanted);
    bool _numbers(const char* name, float* values, int count);
    int _choice(const char* name, int value, std::initializer_list<const char*> names);
    void _wrong(const char* name, const std::string& wanted, const Json& found);
    void _report_unknown();

    std::string _path;
    const Json& _fields;
    std::vector<std::string> _known;
    std::vector<std::string> _faults;
};

namespace detail {
/// Returns the sections of a packaged file. Logs a message and returns an empty dictionary if it is missing or damaged.
Json load_sections(const std::string& path);
}

/// Loads the packaged record at `path`. Missing and invalid fields have their defaults.
template <class T> T load_record(const std::string& path)
{
    T loaded;
    const Json sections = detail::load_sections(path);
    Record(path, dictionary_in(sections, "")).read_into(loaded);
    return loaded;
}

/// Loads a file with several records. Each is a section; they are returned with their names, in the file's order.
template <class T> std::vector<std::pair<std::string, T>> load_records(const std::string& path)
{
    std::vector<std::pair<std::string, T>> loaded;
    const Json sections = detail::load_sections(path);
    for (const auto& [name, fields] : sections.items())
        if (!name.empty())
            Record(path + " : " + name, fields).read_into(loaded.emplace_back(name, T()).second);
    return loaded;
}
