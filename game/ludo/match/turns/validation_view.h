#pragma once

/// The state of the buttons with which a player undoes and confirms moves.
struct ValidationView {
    bool active = false; ///< false: the buttons are hidden
    int undo_depth = 0; ///< moves of this turn, also those that can't be undone any more
    bool can_undo = false;
    bool awaiting = false; ///< nothing is left to play
    bool can_validate = false;

    bool operator==(const ValidationView&) const = default;
};
