#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/few.h"
#include <map>

/// The players who wait for a match to start, as last reported by the back end.
struct LobbyState {
    static constexpr std::string_view MODE_UNKNOWN = "", MODE_QUICK = "quick", MODE_PRIVATE = "private",
                                      MODE_RANKED = "ranked";

    std::string mode;
    std::string freestyle; ///< the variant that will be played, or ""
    std::vector<std::string> occupants; ///< user ids, in the order of their seats
    int player_count = 0;
    int target_size = 4; ///< 2 to 4
    int countdown_sec = -1; ///< until the match starts by itself; -1: no countdown
    std::string host_user_id; ///< of a private room
    bool auto_start = true; ///< the match starts as soon as a private room is full
    std::map<std::string, std::string> names, skins; ///< by user id
    std::map<std::string, Json> clubs; ///< by user id, for members of a club
    std::vector<std::string> away; ///< user ids of players whose connection is lost for now
    Json identity = Json::object(); ///< the decorations of their name plates, by user id and category
    bool empty = true; ///< nothing was received yet

    static LobbyState from_payload(const Json& payload);
    /// Returns the seats of a match with this many players.
    static Seats projected_seats(int count);

    bool has_host() const { return !host_user_id.empty(); }
    bool is_host(const std::string& user_id) const { return has_host() && user_id == host_user_id; }
    bool is_full() const { return player_count >= target_size; }
    /// True if enough players are there to start, without those who are away.
    bool is_enough() const { return player_count - int(away.size()) >= 2; }
    bool has_countdown() const { return countdown_sec >= 0; }
    bool is_away(const std::string& user_id) const;
    /// Returns -1 if the player isn't in the lobby.
    int index_of(const std::string& user_id) const;
    /// Returns the seat, and so the colour, that the player will have in the match, or -1 if they aren't in the lobby.
    int projected_seat(const std::string& user_id) const;
    std::string name_of(const std::string& user_id) const;
    std::string skin_of(const std::string& user_id) const;
    std::string club_tag_of(const std::string& user_id) const;
};
