#pragma once
#include "server/base/back_end.h"

// What the operator does about players, beside a running server or without one: both use the same database. A player is
// given by their user name or id.

/// Returns the id of the player with this name, or "" if there is none.
std::string player_named(BackEnd& back_end, const std::string& name);
/// "Zoé (joueur-3b59)"
std::string full_name_of(const BackEnd& back_end, const std::string& user_id);

/// Everything that was reported in the last days, as a text for the operator.
std::string reports_as_text(BackEnd& back_end, int days);

struct Ruling {
    /// SILENCE: the player may write nothing to others. SUSPEND: nor play with them. LIFT ends both. PLAIN: see
    /// `make_plain`.
    enum Kind { SILENCE, SUSPEND, LIFT, PLAIN } kind = LIFT;
    std::string player; ///< for PLAIN also a club's tag or a group's id
    int days = 7; ///< for SILENCE and SUSPEND
    std::string reason; ///< for the player
};
/// Returns the result as a sentence, or nothing if there is no such player.
std::optional<std::string> carry_out(BackEnd& back_end, const Ruling& ruling);
