#pragma once
#include "server/base/back_end.h"

// What whoever looks after the back end does about players, beside the one that serves them or without it: both read
// the same database. A player is named by his user name or his id.

/// The id of whoever goes by that name; "" when nobody does.
std::string player_named(BackEnd& back_end, const std::string& name);
/// "Zoé (joueur-3b59)"
std::string full_name_of(const BackEnd& back_end, const std::string& user_id);

/// Everything that was reported in the last days, as a text to read.
std::string reports_as_text(BackEnd& back_end, int days);

struct Ruling {
    enum Kind { SILENCE, SUSPEND, LIFT, PLAIN } kind = LIFT;
    std::string player; ///< for PLAIN also a club's tag or a group's id
    int days = 7;
    std::string reason; ///< that he is told
};
/// What came of it, in one sentence; nothing when there is no such player.
std::optional<std::string> carry_out(BackEnd& back_end, const Ruling& ruling);
