/*
 * Checks and stores the numbers and box cells that shape a match. The SETTINGS table ties an
 * integer's key to its field and range, and read(), apply() and to_dict() loop over it, so a new
 * integer setting needs a field and a row. The box list is tried on a copy of the settings first,
 * and _replace_boxes() adopts it only if validate() finds no fault.
 */
#include "game/ludo/arsenal_rules/arsenal_config.h"
#include <fmt/format.h>

using B = BoardConfig;

namespace {

struct Setting {
    const char* name;
    // A pointer to a member, so that one loop can reach different fields through `this->*`.
    int ArsenalConfig::* value;
    int least;
    int most; ///< far beyond what anybody would play
    // While this is false, apply() ignores an override even if it lies in the range, and to_dict()
    // leaves the setting out.
    bool can_differ = false; ///< may differ between matches
};

constexpr Setting SETTINGS[] = {
    {"slot_count", &ArsenalConfig::slot_count, 1, ArsenalConfig::MAX_SLOTS, true},
    {"starting_items", &ArsenalConfig::starting_items, 0, ArsenalConfig::MAX_SLOTS, true},
    {"item_uses_per_turn", &ArsenalConfig::item_uses_per_turn, 0, 10, true},
    {"box_respawn_cycles", &ArsenalConfig::box_respawn_cycles, 1, 100, true},
    {"mine_lifetime_cycles", &ArsenalConfig::mine_lifetime_cycles, 1, 100, true},
    {"max_active_mines_per_player", &ArsenalConfig::max_active_mines_per_player, 0, 10, true},
    {"max_visible_devices_per_player", &ArsenalConfig::max_visible_devices_per_player, 0, 10},
    {"device_lifetime_cycles", &ArsenalConfig::device_lifetime_cycles, 1, 100},
    {"ressort_back", &ArsenalConfig::ressort_back, 1, 20},
    // No farther than a die, so that no pawn is pushed to the centre.
    {"tremplin_forward", &ArsenalConfig::tremplin_forward, 1, B::ENTRY_DICE_VALUE},
    {"attack_range", &ArsenalConfig::attack_range, 0, B::RING_SIZE / 2},
    {"portal_max_gap", &ArsenalConfig::portal_max_gap, 1, B::RING_SIZE / 2},
    {"portal_max_progress_jump", &ArsenalConfig::portal_max_progress_jump, 1, B::RING_SIZE},
};

}

const ArsenalConfig& ArsenalConfig::load_default()
{
    static const auto config = load_record<ArsenalConfig>("resources/arsenal_rules/arsenal_config");
    return config;
}

void ArsenalConfig::read(Record& from)
{
    for (const Setting& setting : SETTINGS)
        from.field(setting.name, this->*setting.value, setting.least, setting.most);
    // Copied after the loop, so that validate() judges the boxes together with the integers just
    // read.
    ArsenalConfig candidate = *this;
    from.field("box_ring_indices", candidate.box_ring_indices);
    for (const std::string& fault : candidate.validate())
        from.fault(fault);
    _replace_boxes(std::move(candidate));
}

void ArsenalConfig::apply(const Json& overrides)
{
    for (const Setting& setting : SETTINGS) {
        const int value = int32_in(overrides, setting.name, this->*setting.value);
        // A value out of range is dropped, not clamped: a slot_count of 5 exceeds MAX_SLOTS, which
        // is 4, and leaves the field as it was.
        if (setting.can_differ && value >= setting.least && value <= setting.most)
            this->*setting.value = value;
    }
    ArsenalConfig candidate = *this;
    if (overrides.contains("box_ring_indices"))
        candidate.box_ring_indices = ints_in(overrides, "box_ring_indices");
    _replace_boxes(std::move(candidate));
}

/// Replaces the list of boxes, unless the settings would be invalid with it.
void ArsenalConfig::_replace_boxes(ArsenalConfig candidate)
{
    // One bad cell rejects the whole list, and the old one stays. An empty list has no fault, so a
    // match without boxes is possible.
    if (candidate.validate().empty())
        box_ring_indices = std::move(candidate.box_ring_indices);
}

Json ArsenalConfig::to_dict() const
{
    Json settings = Json::object();
    // Writes the same keys that apply() accepts, so the result can serve as overrides for another
    // match.
    for (const Setting& setting : SETTINGS)
        if (setting.can_differ)
            settings[setting.name] = this->*setting.value;
    settings["box_ring_indices"] = box_ring_indices;
    return settings;
}

std::vector<std::string> ArsenalConfig::validate() const
{
    std::vector<std::string> faults;
    if (slot_count < 1)
        faults.emplace_back("slot_count doit être >= 1");
    if (box_respawn_cycles < 1 || mine_lifetime_cycles < 1)
        faults.emplace_back("les durées en cycles doivent être >= 1");
    for (auto box = box_ring_indices.begin(); box != box_ring_indices.end(); ++box) {
        if (*box < 0 || *box >= B::RING_SIZE) {
            faults.push_back(fmt::format("caisse hors anneau : {}", *box));
            continue;
        }
        // Searches only the cells before this one, so the first copy passes: {6, 19, 6} reports a
        // duplicate once, at the last 6.
        if (std::find(box_ring_indices.begin(), box, *box) != box)
            faults.push_back(fmt::format("caisse en double : {}", *box));
        if (B::is_start_ring_index(*box))
            faults.push_back(fmt::format("caisse sur une case de départ : {}", *box));
        // The last cell of a seat before its lane, and the cell before its start cell
        if (*box % B::SEGMENT >= B::SEGMENT - 2)
            faults.push_back(fmt::format("caisse sur une entrée de couloir final : {}", *box));
    }
    return faults;
}
