/*
 * Joins event lists and answers a computer player's open questions.
 */
#include "game/ludo/rules/freestyle_session.h"

void add_events(Json& events, const Json& more)
{
    events.insert(events.end(), more.begin(), more.end());
}

Json FreestyleSession::answer_for_computer(PawnList& pawns, const MatchRules& rules)
{
    Json events = Json::array();
    if (const auto portal = pending_portal(pawns))
        add_events(
            events, resolve_portal(choose_portal_traverse(*pawns.find(portal->pawn_id), pawns, rules), pawns).events);
    // Asked only after the portal is resolved, so a choice that this raises is answered in the
    // same call.
    if (const auto choice = pending_choice()) {
        // A negative slot means refusing the new item.
        const int slot = choose_replacement(choice->seat, choice->item_id);
        add_events(events, resolve_choice(slot < 0 ? "refuse" : "replace", slot).events);
    }
    return events;
}
