#pragma once
#include "engine/base/json.h"
#include "engine/base/task.h"
#include <string>

/// Takes the player into a match that the back end has begun.
struct MatchEntry {
    static void enter_started_match();
};

/// Lets a player watch a friend's match.
struct SpectateEntry {
    struct Watched {
        bool ok = false;
        std::string error; ///< for the player
    };
    /// Joins the match and opens it.
    static Task<Watched> watch_async(std::string match_id, std::string target_user_id);

    /// Why a snapshot can't be shown, in one word; "" when it can.
    static std::string validate(const Json& snapshot);
    /// The match as if it had begun where it stands now.
    static Json merged_match_start(const Json& snapshot);
    /// False when the snapshot can't be shown.
    static bool enter(const Json& snapshot, const std::string& target_user_id = "");
};
