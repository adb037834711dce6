/*
 * Collects what a name plate shows about a player from the match setup and from services that may
 * be absent. Without one of those, the matching fields keep their defaults or a fallback name is
 * used.
 */
#include "game/table/nameplate/player_tag_data.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/match_people.h"
#include "game/ludo/rules/player_palette.h"

PlateItems plate_items(const Json& by_category)
{
    // The values fill PlateItems by position, so the keys must follow the order of its fields.
    return {text_in(by_category, "0"), text_in(by_category, "1"), text_in(by_category, "2"), text_in(by_category, "3"),
        text_in(by_category, "4")};
}

PlayerTagData PlayerTagData::for_seat(int seat)
{
    PlayerTagData tag;
    tag.name = "Joueur";
    if (!BoardConfig::is_seat(seat))
        return tag;
    const auto& setup = service<GameSetup>();
    const bool is_online = setup.mode == GameSetup::ONLINE;
    tag.seat = seat;
    // A seat that was handed to the AI during the match still counts as a person's.
    tag.is_computer = setup.is_ai(seat) && !setup.is_seat_handed_to_ai(seat);
    if (const auto* people = is_online ? find_service<MatchPeople>() : nullptr) {
        tag.name = people->display_name(seat);
        tag.user_id = people->user_id(seat);
        tag.club_tag = people->club_tag(seat);
    } else
        tag.name.clear();
    tag.has_own_name = !tag.name.empty();
    if (!tag.has_own_name)
        tag.name = tag.is_computer ? "Ordinateur" : PlayerPalette::shared().player_names[std::size_t(seat)];
    // Offline, the country of this device belongs to seat 0 only, and only if a person plays it.
    if (auto* countries = find_service<PlayerCountries>(); countries && !is_online && seat == 0 && !setup.is_ai(seat))
        tag.country = countries->my_country();
    if (auto* looks = find_service<PlateLooks>())
        tag.items = looks->get_equipped_for_seat(seat);
    return tag;
}

PlayerTagData PlayerTagData::preview()
{
    PlayerTagData tag{.has_own_name = true};
    if (auto* countries = find_service<PlayerCountries>())
        tag.country = countries->my_country();
    if (auto* looks = find_service<PlateLooks>())
        tag.items = looks->my_items();
    return tag;
}
