/*
 * Lets players claim missions by a call, and hooks `Missions` into the ends of matches and the
 * view of the economy.
 */
#include "server/missions/open.h"
#include "server/missions/missions.h"

namespace {

struct MissionWish {
    std::string mission_id;
    void read(Given& given) { given.id("mission_id", mission_id); }
};

}

static Reply _claim(Call& call, const MissionWish& wish)
{
    auto& economy = call.back_end.part<Economy>();
    const MissionDefinition* mission = MissionCatalog::shared().find(wish.mission_id);
    if (!mission)
        return refuse("unknown_mission", 404);
    const auto outcome = call.back_end.part<Missions>().claim(call.user_id(), *mission);
    // The state goes with the refusal, so the game can correct what it shows.
    if (outcome == Missions::NOT_ACTIVE || outcome == Missions::NOT_ELIGIBLE)
        return refuse(
            outcome == Missions::NOT_ACTIVE ? "not_active" : "not_eligible", 409, economy.state(call.user_id()));
    // A repeated claim is a success for the game: only `replayed` tells them apart.
    return economy.answer(call, {{"replayed", outcome == Missions::REPEATED}});
}

void open_missions(BackEnd& back_end)
{
    auto& missions = back_end.start<Missions>(back_end);
    back_end.provide<MatchExtra>(missions);
    back_end.provide<EconomyViewPart>(missions);
    back_end.calls.add("rpc_economy_claim_mission", _claim);
}
