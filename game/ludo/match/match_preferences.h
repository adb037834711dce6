#pragma once

/// What the player's settings say about matches. Whoever owns the settings keeps it up to date.
struct MatchPreferences {
    bool validate_moves_enabled = false; ///< moves can be undone until the turn is confirmed; from the next turn on
    bool reduce_motion_enabled = false;
};
