/*
 * Checks the values of parsed configuration sections and copies them into the variables of a
 * record's owner. A record type calls `field` for its members; each overload looks the name up,
 * tests the value and assigns it only if it fits. Complaints pass through `fault`, which logs and
 * collects them. Looking up a name also marks it as known, so unknown fields can be reported only
 * after all `field` calls.
 */
#include "engine/files/record.h"
#include "engine/base/log.h"
#include "engine/files/assets.h"
#include "engine/files/config_file.h"

void Record::fault(std::string text)
{
    log_warning("Record: {} : {}", _path, text);
    _faults.push_back(std::move(text));
}

void Record::_wrong(const char* name, const std::string& wanted, const Json& found)
{
    fault(fmt::format("« {} » doit être {}, pas {}", name, wanted, to_text(found).substr(0, 60)));
}

// The name is noted even if the field is missing. The returned pointer leads into `_fields`, which
// is only a reference, so the dictionary must outlive the record.
const Json* Record::_find(const char* name)
{
    _known.emplace_back(name);
    const auto found = _fields.find(name);
    return found == _fields.end() ? nullptr : &*found;
}

// Returns null both for a missing field and for one of the wrong type, but reports only the
// latter. Numbers don't come here, as JSON values store them as several types.
const Json* Record::_take(const char* name, Json::value_t kind, const char* wanted)
{
    const Json* found = _find(name);
    if (!found || found->type() == kind)
        return found;
    _wrong(name, wanted, *found);
    return nullptr;
}

void Record::_report_unknown()
{
    for (const auto& [name, value] : _fields.items())
        if (std::ranges::find(_known, name) == _known.end())
            fault(fmt::format("champ inconnu « {} »", name));
}

void Record::field(const char* name, bool& value)
{
    if (const Json* found = _take(name, Json::value_t::boolean, "true ou false"))
        value = found->get<bool>();
}

void Record::field(const char* name, int& value, int least, int most)
{
    // Reading into 64 bits first lets 3000000000 arrive intact and fail the range check, instead
    // of overflowing an int.
    std::int64_t wide = value;
    field(name, wide);
    if (wide >= least && wide <= most)
        value = int(wide);
    else
        _wrong(name, fmt::format("un nombre entier de {} à {}", least, most), wide);
}

void Record::field(const char* name, std::int64_t& value)
{
    const Json* found = _find(name);
    if (!found)
        return;
    // The comparison accepts 3.0 as 3 but rejects 2.5, which equals no whole number.
    if (const auto whole = whole_number(*found); whole && double(*whole) == found->get<double>())
        value = *whole;
    else
        _wrong(name, "un nombre entier", *found);
}

void Record::field(const char* name, double& value, double least, double most)
{
    const Json* found = _find(name);
    if (!found)
        return;
    // The default limits of both the double and the float overload lie below -1e29. They count as
    // no limit, so the message then mentions no range.
    if (found->is_number() && found->get<double>() >= least && found->get<double>() <= most)
        value = found->get<double>();
    else
        _wrong(name, least < -1e29 ? "un nombre" : fmt::format("un nombre de {} à {}", least, most), *found);
}

void Record::field(const char* name, float& value, double least, double most)
{
    double wide = value;
    field(name, wide, least, most);
    value = float(wide);
}

void Record::field(const char* name, std::string& value)
{
    if (const Json* found = _take(name, Json::value_t::string, "un texte"))
        value = found->get<std::string>();
}

void Record::field(const char* name, Color& value)
{
    const Json* found = _find(name);
    if (!found)
        return;
    const auto color = found->is_string() ? Color::parse(found->get_ref<const std::string&>()) : std::nullopt;
    if (color)
        value = *color;
    else
        _wrong(name, "une couleur « #rrggbb »", *found);
}

bool Record::_numbers(const char* name, float* values, int count)
{
    const Json* found = _find(name);
    if (!found)
        return false;
    // All items are checked before the first is copied, so a bad list never leaves a vector half
    // changed.
    const bool fits = found->is_array() && int(found->size()) == count
        && std::ranges::all_of(*found, [](const Json& number) { return number.is_number(); });
    if (!fits)
        _wrong(name, fmt::format("une liste de {} nombres", count), *found);
    for (int i = 0; fits && i < count; i++)
        values[i] = (*found)[std::size_t(i)].get<float>();
    return fits;
}

void Record::field(const char* name, Vec2& value)
{
    _numbers(name, &value.x, 2);
}

void Record::field(const char* name, Vec3& value)
{
    _numbers(name, &value.x, 3);
}

void Record::field(const char* name, Json& value)
{
    if (const Json* found = _find(name))
        value = *found;
}

int Record::_choice(const char* name, int value, std::initializer_list<const char*> names)
{
    const Json* found = _find(name);
    if (!found)
        return value;
    // The position in `names` becomes the enumerator's value: the third name gives 2. A value that
    // isn't a text equals no name and is reported.
    const auto chosen = std::ranges::find_if(names, [&](const char* option) { return *found == option; });
    if (chosen != names.end())
        return int(chosen - names.begin());
    _wrong(name, fmt::format("l'un de {}", fmt::join(names, ", ")), *found);
    return value;
}

Json detail::load_sections(const std::string& path)
{
    const std::string file = path + ".cfg";
    const auto text = assets::read(file);
    if (!text)
        return Json::object();
    int line = 0;
    auto sections = parse_config(*text, &line);
    // One malformed line discards the whole file, so its records get their defaults.
    if (!sections)
        log_error("Record: {} : la ligne {} n'a pas la forme « nom = valeur »", file, line);
    return sections ? std::move(*sections) : Json::object();
}
