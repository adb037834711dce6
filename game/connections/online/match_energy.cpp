/*
 * Decides whether an event's match is free, and words the refusal for a player who lacks energy.
 */
#include "game/connections/online/match_energy.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"

bool MatchCalls::is_free(const std::string& event_id)
{
    const auto* calls = event_id.empty() ? nullptr : find_service<MatchCalls>();
    return calls && calls->calls_players(event_id);
}

std::string MatchEnergy::refusal(const std::string& event_id)
{
    const auto* energy = find_service<MatchEnergy>();
    if (!energy || energy->has_energy_for_match() || MatchCalls::is_free(event_id))
        return "";
    // Rounds up to whole minutes: 61 s reads as 2 min, and 1 s as 1 min rather than 0.
    return tr("Plus d'énergie pour jouer en ligne. Prochaine recharge dans ~%d min.",
        (energy->seconds_until_next_energy() + 59) / 60);
}
