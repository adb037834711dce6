/*
 * Tells the player why he can't play for lack of energy; without a MatchEnergy service there is no
 * limit.
 */
#include "game/online/match_energy.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"

std::string MatchEnergy::refusal()
{
    const auto* energy = find_service<MatchEnergy>();
    if (!energy || energy->has_energy_for_match())
        return "";
    // Rounds up to whole minutes: 61 seconds give (61 + 59) / 60 = 2, and 60 give 1.
    return tr("Plus d'énergie pour jouer en ligne. Prochaine recharge dans ~%d min.",
        (energy->seconds_until_next_energy() + 59) / 60);
}
