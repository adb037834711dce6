#pragma once

/// The player's settings that concern matches. Must be updated when the settings change.
struct MatchPreferences {
    /// Moves can be undone until the player confirms the turn. A change takes effect at the next turn.
    bool validate_moves_enabled = false;
    bool reduce_motion_enabled = false;
};
