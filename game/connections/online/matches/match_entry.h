#pragma once
#include "engine/base/json.h"
#include "engine/base/task.h"
#include "game/interface/navigation/nav_stack.h"
#include <string>

/// Takes the player into a match that he has joined.
struct MatchEntry {
    static constexpr std::string_view LOBBY_SCENE = "scenes/ui/social/private_lobby_screen";
    /// To the others who wait for it to begin; the way back leads to `beneath`. Whoever is on his way to another screen
    /// leaves the match instead: nobody waits for a player whom no screen shows.
    static void enter_lobby(std::string_view beneath = NavStack::MAIN_MENU_SCENE);
    /// To the board: the back end has begun it.
    static void enter_started_match();
    /// The same for a player who has come back to his seat; `snapshot`: the match as it stands.
    static void enter_match_again(const Json& snapshot);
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
