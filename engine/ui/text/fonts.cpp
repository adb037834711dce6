/*
 * Reads the table of fonts once, then answers which numbered face should write a piece of text.
 * Lookups by family, script, sign or emoji lead to a FontEntry, whose names become face numbers
 * through FontTable::face_of and FontTable::open. A number is an index into a list that only
 * grows, so it stays valid for the rest of the run. The functions share one table, which is
 * created at first use and changes during lookups, without a lock.
 */
#include "engine/ui/text/fonts.h"
#include "engine/base/log.h"
#include "engine/files/assets.h"
#include "engine/files/config_file.h"
#include <unicode/uchar.h>

namespace {

/// An entry of the table: a regular and a bold face.
struct FontEntry {
    std::string names[2];
    // Indexed by `bold`: UNTRIED, fonts::NONE after a failure, or an index into FontTable::faces.
    int faces[2] = {UNTRIED, UNTRIED};
    static constexpr int UNTRIED = -2;
};

struct FontTable {
    // The pointers keep each FontFace at its address when the vector grows, so references from
    // fonts::face stay valid.
    std::vector<std::unique_ptr<FontFace>> faces;
    std::map<std::string, int, std::less<>> numbers; ///< by name; NONE if the face can't be opened
    std::map<std::string, FontEntry, std::less<>> families;
    std::map<int, FontEntry> scripts;
    std::vector<FontEntry> signs;
    FontEntry emoji;

    FontTable();
    int open(const std::string& name);
    int face_of(FontEntry& entry, bool bold);
};

}

static FontEntry _entry(const Json& names)
{
    FontEntry entry;
    // An empty list must leave here, because `names.size() - 1` would wrap around. A single name
    // serves both cuts: for bold, the index is min(1, 0) = 0.
    if (!names.is_array() || names.empty())
        return entry;
    for (std::size_t cut = 0; cut < 2; cut++)
        if (const Json& name = names[std::min(cut, names.size() - 1)]; name.is_string())
            entry.names[cut] = name.get<std::string>();
    return entry;
}

FontTable::FontTable()
{
    const auto text = assets::read("fonts.cfg");
    int line = 0;
    const Json table = parse_config(text.value_or(""), &line).value_or(Json::object());
    if (line > 0)
        log_error("Police : fonts.cfg : la ligne {} n'a pas la forme « nom = valeur »", line);
    for (const auto& [name, names] : dictionary_in(table, "families").items())
        families[name] = _entry(names);
    for (const auto& [name, names] : dictionary_in(table, "scripts").items())
        scripts[u_getPropertyValueEnum(UCHAR_SCRIPT, name.c_str())] = _entry(names);
    const Json& others = dictionary_in(table, "signs");
    for (const Json& name : list_in(others, "files"))
        signs.push_back(_entry(Json::array({name})));
    emoji = _entry(list_in(others, "emoji"));
}

/// "NotoSansCJK-Regular.ttc#2" is the third face of that file.
int FontTable::open(const std::string& name)
{
    if (const auto found = numbers.find(name); found != numbers.end())
        return found->second;
    // Without a '#', find returns npos, which min turns into the full length. For "a.ttc#2" the
    // mark is 5, the file "fonts/a.ttc" and the index 2.
    const std::size_t mark = std::min(name.find('#'), name.size());
    const std::string file = "fonts/" + name.substr(0, mark);
    const int index = mark < name.size() ? std::atoi(name.c_str() + mark + 1) : 0;
    std::unique_ptr<FontFace> face = assets::exists(file) ? FontFace::open(assets::path_of(file), index) : nullptr;
    if (!face) {
        log_warning("Police : « {} » manque ou est illisible", name);
        // Remembering the failure under the full name keeps later calls from trying the file and
        // logging again.
        return numbers[name] = fonts::NONE;
    }
    faces.push_back(std::move(face));
    return numbers[name] = int(faces.size()) - 1;
}

int FontTable::face_of(FontEntry& entry, bool bold)
{
    int& face = entry.faces[bold];
    if (face == FontEntry::UNTRIED) {
        face = entry.names[bold].empty() ? fonts::NONE : open(entry.names[bold]);
        // A bold face that can't be used is replaced by the regular one, and that result is stored
        // too. The recursion ends after one step, as it asks for regular.
        if (face == fonts::NONE && bold)
            face = face_of(entry, false);
    }
    return face;
}

static FontTable& _table()
{
    // Never destroyed, since text may still be measured while the program ends.
    static FontTable& table = *new FontTable;
    return table;
}

const FontFace& fonts::face(int number)
{
    return *_table().faces[std::size_t(number)];
}

int fonts::family(const Font& font)
{
    FontTable& table = _table();
    auto found = table.families.find(font.family);
    if (found == table.families.end())
        found = table.families.find("text");
    return found == table.families.end() ? NONE : table.face_of(found->second, font.bold);
}

int fonts::face_for(std::u32string_view characters, int script, int own, bool bold)
{
    FontTable& table = _table();
    // One face must have all the characters. NONE is ruled out first because it can't be used as
    // an index.
    const auto has = [&](int number) {
        return number != NONE && std::ranges::all_of(characters, [&](char32_t one) { return face(number).has(one); });
    };
    if (has(own))
        return own;
    if (const auto found = table.scripts.find(script); found != table.scripts.end())
        if (const int face = table.face_of(found->second, bold); has(face))
            return face;
    // The order in the table decides: a later file is opened only if the earlier ones lack a
    // character.
    for (FontEntry& entry : table.signs)
        if (const int face = table.face_of(entry, false); has(face))
            return face;
    return has(emoji()) ? emoji() : own;
}

int fonts::emoji()
{
    return _table().face_of(_table().emoji, false);
}
