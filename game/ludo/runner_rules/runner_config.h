#pragma once
#include "engine/base/json.h"
#include <string>
#include <vector>

/// The settings of a race. The defaults are those of a normal race.
struct RunnerConfig {
    int dice_per_cycle = 4;
    int cycle_ms = 15'000;
    int between_cycles_ms = 1500;
    int first_cycle_delay_ms = 15'000; ///< while the players get ready; for the code that starts the race
    std::vector<int> mines{9, 22, 35, 48}; ///< ring cells
    bool own_barriers_block = true; ///< two pawns on a cell block the other pawns of their seat
    bool early_close = true; ///< a cycle ends as soon as nobody can do anything more
    bool placed_mines = true; ///< a die can be spent on a mine
    int max_mines_per_player = 3;
    bool wave = true; ///< a wave advances on each seat's path and sends pawns back to their yards
    int wave_start_cycle = 3;
    int wave_speed = 5; ///< in cells per cycle
    int bonus_every = 3; ///< in cycles; 0 for no bonuses
    int bonus_lifetime = 3; ///< in cycles
    std::vector<std::string> bonus_types{"turbo", "extra_die", "shield"};

    bool operator==(const RunnerConfig&) const = default;
};

Json as_json(const RunnerConfig& config);
