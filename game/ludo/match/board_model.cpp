/*
 * Fills the list of pawns for the seats in play, then overwrites its entries in place for resets
 * and scenarios, so that they keep their order and ids. pawns_of() returns copies, and changing
 * those doesn't affect the match.
 */
#include "game/ludo/match/board_model.h"
#include "engine/base/translation.h"

void BoardModel::setup(const Seats& seats)
{
    active_players = seats;
    all_pawns.clear();
    // The first id depends on the seat alone: 8 for seat 2, even if seat 1 isn't playing.
    // slot_of() relies on this.
    for (const int seat : seats)
        for (const Pawn& pawn : BoardConfig::create_player_pawns(seat, seat * BoardConfig::PAWNS_PER_PLAYER))
            all_pawns.add(pawn);
}

void BoardModel::reset_all_to_yard()
{
    for (Pawn& pawn : all_pawns)
        pawn = BoardConfig::create_pawn(pawn.id, pawn.player);
}

std::vector<std::string> BoardModel::apply_scenario(const std::vector<Pawn>& entries)
{
    std::vector<std::string> warnings;
    for (const Pawn& entry : entries) {
        Pawn* pawn = get_pawn_by_id(entry.id);
        if (!pawn) {
            warnings.push_back(tr("apply_scenario: pion id=%s introuvable, ignoré.", entry.id));
            continue;
        }
        const Pawn placed{entry.id, pawn->player, entry.state, entry.progress, entry.captor_id};
        // The range alone decides whether the entry is applied; `reason` only leads to a warning.
        const bool applies = BoardConfig::is_in_range(placed);
        std::string reason = RuleEngine::validate_scenario_pawn(placed);
        if (!applies && reason.empty())
            reason = tr("captor_id=%s invalide", entry.captor_id);
        if (!reason.empty())
            warnings.push_back(tr(applies ? "apply_scenario: pion id=%d — %s (appliqué quand même)."
                                          : "apply_scenario: pion id=%d — %s (ignoré).",
                entry.id, reason));
        if (applies)
            *pawn = placed;
    }
    return warnings;
}

PawnList BoardModel::pawns_of(int seat) const
{
    PawnList pawns;
    for (const Pawn& pawn : all_pawns)
        if (pawn.player == seat)
            pawns.add(pawn);
    return pawns;
}

int BoardModel::capture_slot(const Pawn& pawn, const Ids& siblings) const
{
    // Hostages are ordered by id, not by time of capture. If a captor holds pawns 3, 5 and 9, pawn
    // 9 gets place 2, or 1 while 5 is among the siblings.
    return int(std::count_if(all_pawns.begin(), all_pawns.end(), [&](const Pawn& other) {
        return other.state == PawnState::CAPTURED && other.captor_id == pawn.captor_id && other.id < pawn.id
            && !siblings.contains(other.id);
    }));
}
