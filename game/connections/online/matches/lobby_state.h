#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/few.h"
#include <map>

/// Who waits for a match to begin, as the back end told it last.
struct LobbyState {
    static constexpr std::string_view MODE_UNKNOWN = "", MODE_QUICK = "quick", MODE_PRIVATE = "private",
                                      MODE_RANKED = "ranked";

    std::string mode;
    std::string freestyle; ///< the variant that will be played
    std::vector<std::string> occupants; ///< user ids, in the order of their seats
    int player_count = 0;
    int target_size = 4; ///< 2 to 4
    int countdown_sec = -1; ///< until it begins by itself; -1: none
    std::string host_user_id; ///< of a private room
    bool auto_start = true;
    std::map<std::string, std::string> names, skins; ///< by user id
    std::map<std::string, Json> clubs;
    std::vector<std::string> away; ///< user ids of those whose connection is gone for now
    Json identity = Json::object(); ///< what their name plates wear, by user id and category
    bool empty = true; ///< nothing was told yet

    static LobbyState from_payload(const Json& payload);
    /// Where this many players will sit.
    static Seats projected_seats(int count);

    bool has_host() const { return !host_user_id.empty(); }
    bool is_host(const std::string& user_id) const { return has_host() && user_id == host_user_id; }
    bool is_full() const { return player_count >= target_size; }
    /// Enough are there to begin, without those who are away.
    bool is_enough() const { return player_count - int(away.size()) >= 2; }
    bool has_countdown() const { return countdown_sec >= 0; }
    bool is_away(const std::string& user_id) const;
    /// -1 when he is not here.
    int index_of(const std::string& user_id) const;
    /// The seat, and so the colour, that he will have when the match begins; -1 when he is not here.
    int projected_seat(const std::string& user_id) const;
    std::string name_of(const std::string& user_id) const;
    std::string skin_of(const std::string& user_id) const;
    std::string club_tag_of(const std::string& user_id) const;
};
