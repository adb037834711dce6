#pragma once
#include "engine/base/json.h"
#include "engine/base/task.h"
#include "game/interface/navigation/nav_stack.h"
#include <string>

/// Opens a match that the player has joined.
struct MatchEntry {
    static constexpr std::string_view LOBBY_SCENE = "scenes/ui/social/private_lobby_screen";
    /// Opens the lobby, where players wait for the match to start. Back leads to `beneath`. If another screen is being
    /// opened, leaves the match instead, so that nobody waits for a player who doesn't see it.
    static void enter_lobby(std::string_view beneath = NavStack::MAIN_MENU_SCENE);
    /// Opens the board, after the back end has started the match.
    static void enter_started_match();
    /// The same for a player who has come back to their seat. `snapshot` is the current state of the match.
    static void enter_match_again(const Json& snapshot);
};

/// Lets the player watch a friend's match.
struct SpectateEntry {
    struct Watched {
        bool ok = false;
        std::string error; ///< text for the player
    };
    /// Joins the match and opens it.
    static Task<Watched> watch_async(std::string match_id, std::string target_user_id);

    /// Returns why a snapshot can't be shown, as a code for the log, or "" if it can.
    static std::string validate(const Json& snapshot);
    /// Returns the match as if it had started in its current state.
    static Json merged_match_start(const Json& snapshot);
    /// Returns false if the snapshot can't be shown.
    static bool enter(const Json& snapshot, const std::string& target_user_id = "");
};
