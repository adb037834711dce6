#pragma once
#include "engine/files/record.h"
#include "game/ludo/rules/board_config.h"

/// How the arsenal is tuned. A cycle is one turn of each seat that still plays.
struct ArsenalConfig {
    static constexpr int MAX_SLOTS = 4;

    int slot_count = 2; ///< of each seat's bag
    int starting_items = 1;
    int item_uses_per_turn = 1;
    std::vector<int> box_ring_indices{6, 19, 32, 45};
    int box_respawn_cycles = 1;
    int mine_lifetime_cycles = 2;
    int max_active_mines_per_player = 1;
    int max_visible_devices_per_player = 2; ///< a pair of portals is one
    int device_lifetime_cycles = 2;
    int ressort_back = 3;
    int tremplin_forward = 3;
    int attack_range = 6; ///< cells between a "gel" and the nearest own pawn, either way
    int portal_max_gap = 13; ///< cells between two portals, the shorter way
    int portal_max_progress_jump = 13;

    /// That of the game.
    static const ArsenalConfig& load_default();
    void read(Record& from);
    /// What a match was opened with; whatever makes no sense stays as it is.
    void take(const Json& overrides);
    /// The keys that take() knows.
    Json to_dict() const;
    /// What is wrong, for whoever edits the record; empty when all is well.
    std::vector<std::string> validate() const;

private:
    void _take_boxes(ArsenalConfig wanted);
};
