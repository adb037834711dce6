#pragma once
#include "engine/files/record.h"
#include "game/ludo/rules/board_config.h"

/// The settings of the arsenal. A cycle is one turn of each seat that still plays.
struct ArsenalConfig {
    static constexpr int MAX_SLOTS = 4;

    int slot_count = 2; ///< of each seat's bag
    int starting_items = 1;
    int item_uses_per_turn = 1;
    std::vector<int> box_ring_indices{6, 19, 32, 45};
    int box_respawn_cycles = 1;
    int mine_lifetime_cycles = 2;
    int max_active_mines_per_player = 1;
    int max_visible_devices_per_player = 2; ///< a pair of portals counts as one
    int device_lifetime_cycles = 2;
    int ressort_back = 3;
    int tremplin_forward = 3;
    int attack_range = 6; ///< from the nearest own pawn to the target of a "gel", in either direction
    int portal_max_gap = 13; ///< between two portals, the shorter way
    int portal_max_progress_jump = 13;

    /// Returns the settings of the game's own record.
    static const ArsenalConfig& load_default();
    void read(Record& from);
    /// Applies the settings of a match. Invalid values are ignored.
    void apply(const Json& overrides);
    /// Returns the settings that apply() can change.
    Json to_dict() const;
    /// Returns messages for the author of the record, or an empty list if all settings are valid.
    std::vector<std::string> validate() const;

private:
    void _replace_boxes(ArsenalConfig candidate);
};
