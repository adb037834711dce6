/*
 * Looks up names in the match start message that the network manager holds, afresh on each call,
 * so nothing here can go stale. "displayNames" and "clubs" are keyed by the seat as text, while
 * "seatOfUser" leads from a user to a seat.
 */
#include "game/connections/online/matches/seat_names.h"
#include "engine/scene/tree.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"

void SeatNames::ready()
{
    service<NetworkManager>().spectator_count_changed.connect(
        this, [this](int count) { MatchPeople::spectator_count_changed.emit(count); });
}

std::string SeatNames::display_name(int seat) const
{
    const auto& network = service<NetworkManager>();
    // A bot gets a generic name made from its id, even if the start message has a name for its
    // seat.
    return network.is_bot_seat(seat)
        ? PlayerIdentity::generic_name(user_id(seat))
        : text_in(dictionary_in(network.last_match_start(), "displayNames"), std::to_string(seat));
}

std::string SeatNames::user_id(int seat) const
{
    const Json start = service<NetworkManager>().last_match_start();
    // The dictionary leads the other way, so this searches its values. A seat that nobody holds
    // gives "".
    for (const auto& [user_id, place] : dictionary_in(start, "seatOfUser").items())
        if (place == seat)
            return user_id;
    return "";
}

std::string SeatNames::club_tag(int seat) const
{
    const Json start = service<NetworkManager>().last_match_start();
    return text_in(dictionary_in(dictionary_in(start, "clubs"), std::to_string(seat)), "tag");
}

std::string SeatNames::name_of_user(const std::string& user_id) const
{
    const Json start = service<NetworkManager>().last_match_start();
    // -1 stands for a user without a seat, who gets an empty hint, so that a remembered or generic
    // name is used.
    const int seat = int32_in(dictionary_in(start, "seatOfUser"), user_id, -1);
    return service<PlayerIdentity>().resolve(user_id, seat < 0 ? "" : display_name(seat));
}
