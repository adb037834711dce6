/*
 * Reads a lobby payload into a state with defaults and limits applied, and answers questions about
 * a player by user id. Occupants are sorted by seat while reading, and the projection relies on
 * that order: a player's index in the list selects their seat in the coming match.
 */
#include "game/connections/online/matches/lobby_state.h"
#include "game/connections/online/calls/reading.h"
#include "game/ludo/rules/board_config.h"
#include <cstdlib>

static std::map<std::string, std::string> _text_map(const Json& payload, std::string_view key)
{
    std::map<std::string, std::string> texts;
    // Values of other types are kept as JSON text, so 3 becomes "3", while null becomes "".
    for (const auto& [id, value] : dictionary_in(payload, key).items())
        texts[id] = value.is_string() ? value.get<std::string>() : value.is_null() ? "" : value.dump();
    return texts;
}

static std::vector<std::string> _occupants_in(const Json& payload)
{
    std::vector<std::pair<int, std::string>> seated;
    for (const auto& [seat, user_id] : dictionary_in(payload, "seats").items())
        if (user_id.is_string() && !user_id.get_ref<const std::string&>().empty())
            seated.emplace_back(std::atoi(seat.c_str()), user_id);
    // Sorts by seat number first. Keys that atoi can't read count as 0, and equal seats are
    // ordered by user id.
    std::ranges::sort(seated);
    std::vector<std::string> occupants;
    for (auto& [seat, user_id] : seated)
        occupants.push_back(std::move(user_id));
    return occupants;
}

LobbyState LobbyState::from_payload(const Json& payload)
{
    LobbyState state;
    // `empty` stays true here, which tells this state from a lobby that was received but has no
    // occupants.
    if (!payload.is_object() || payload.empty())
        return state;
    state.empty = false;
    state.mode = text_in(payload, "mode");
    state.freestyle = text_in(payload, "freestyle");
    state.occupants = _occupants_in(payload);
    state.player_count = int32_in(payload, "playerCount");
    // A missing size counts as 4; 7 is lowered to 4 and 0 raised to 2.
    state.target_size = std::clamp(int32_in(payload, "targetSize", 4), 2, 4);
    state.countdown_sec = int32_in(payload, "countdownSec", -1);
    state.host_user_id = text_in(payload, "hostUserId");
    state.auto_start = bool_in(payload, "autoStart", true);
    state.away = texts_in(payload, "away");
    state.names = _text_map(payload, "names");
    state.skins = _text_map(payload, "skins");
    state.identity = dictionary_in(payload, "identity");
    for (const auto& [user_id, club] : dictionary_in(payload, "clubs").items())
        if (club.is_object())
            state.clubs[user_id] = club;
    return state;
}

Seats LobbyState::projected_seats(int count)
{
    // A player who waits alone is given the seats of a match for two.
    return BoardConfig::seats_for(std::clamp(count, 2, 4));
}

bool LobbyState::is_away(const std::string& user_id) const
{
    return std::ranges::find(away, user_id) != away.end();
}

int LobbyState::index_of(const std::string& user_id) const
{
    const auto found = std::ranges::find(occupants, user_id);
    return found == occupants.end() ? -1 : int(found - occupants.begin());
}

int LobbyState::projected_seat(const std::string& user_id) const
{
    const int index = index_of(user_id);
    // Counts the players present, not target_size, so a projected seat can change when someone
    // joins or leaves.
    const Seats seats = projected_seats(int(occupants.size()));
    // The count is limited to 4 but the list isn't, so a fifth occupant has index 4 and gets -1.
    return index < 0 || index >= seats.size() ? -1 : seats[index];
}

static std::string _entry(const std::map<std::string, std::string>& texts, const std::string& user_id)
{
    const auto found = texts.find(user_id);
    return found == texts.end() ? "" : found->second;
}

std::string LobbyState::name_of(const std::string& user_id) const
{
    return _entry(names, user_id);
}

std::string LobbyState::skin_of(const std::string& user_id) const
{
    return _entry(skins, user_id);
}

std::string LobbyState::club_tag_of(const std::string& user_id) const
{
    const auto club = clubs.find(user_id);
    return club == clubs.end() ? "" : text_in(club->second, "tag");
}
