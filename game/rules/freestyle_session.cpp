/*
 * Answers a pending portal and then a pending choice for the computer, and returns the events of
 * both in that order, or an empty array if nothing is pending.
 */
#include "game/rules/freestyle_session.h"

Json FreestyleSession::answer_for_computer(PawnList& pawns, const MatchRules& rules)
{
    Json events = Json::array();
    const auto add = [&](const ItemResult& answer) {
        events.insert(events.end(), answer.events.begin(), answer.events.end());
    };
    if (const auto portal = pending_portal(pawns))
        add(resolve_portal(choose_portal_traverse(*pawns.find(portal->pawn_id), pawns, rules), pawns));
    if (const auto choice = pending_choice()) {
        // A negative slot means refusing the item.
        const int slot = choose_replacement(choice->seat, choice->item_id);
        add(resolve_choice(slot < 0 ? "refuse" : "replace", slot));
    }
    return events;
}
