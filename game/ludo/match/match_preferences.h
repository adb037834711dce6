#pragma once

/// The player's settings that concern matches. Must be updated when the settings change.
struct MatchPreferences {
    bool validate_moves_enabled = false; ///< moves can be undone until the turn is confirmed; from the next turn on
    bool reduce_motion_enabled = false;
};
