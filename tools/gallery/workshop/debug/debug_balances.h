#pragma once
#include "engine/base/json.h"
#include "engine/base/task.h"

// Change what the player has, to try the game with it. The back end only allows this if it was started with
// `--development`; otherwise, `ok` in its reply is false.
Task<Json> debug_add_coins(int amount);
Task<Json> debug_set_coins(int amount);
Task<Json> debug_add_gems(int amount);
Task<Json> debug_set_gems(int amount);
Task<Json> debug_add_xp(int amount);
Task<Json> debug_set_xp(int amount);

/// Uses the normal ways in which players lose and gain energy, which need no back end.
void debug_set_energy(int wanted);
