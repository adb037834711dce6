/*
 * Finds a name to show for a seat; a missing service or a blank name leads to the colour's name.
 */
#include "game/ludo/match/match_people.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "game/ludo/rules/player_palette.h"

std::string name_of_seat(int seat)
{
    const auto* people = find_service<MatchPeople>();
    const std::string name = people ? people->display_name(seat) : "";
    return trimmed(name).empty() ? PlayerPalette::shared().player_name(seat) : name;
}
