/*
 * Decides what follows from a roll, keeps track of hostages and finished pawns, and checks
 * positions typed in by hand. Hostages are recognised by their state together with their captor's
 * seat. Victory is worked out from the number of finished pawns each time, and resolve_finish()
 * then turns the order of arrival into a final ranking or lets the match go on.
 */
#include "engine/base/translation.h"
#include "game/ludo/rules/rule_engine.h"

// Rolls, hostages, the end of a match, and positions entered by hand.

using B = BoardConfig;

bool RuleEngine::grants_reroll(const DieValues& roll, const MatchRules& rules)
{
    const auto sixes = std::count(roll.begin(), roll.end(), B::ENTRY_DICE_VALUE);
    switch (rules.reroll_rule) {
    case RerollRule::ON_DOUBLE_SIX:
        // Every die must show the entry value, and there must be at least two dice: two matching
        // dice out of three aren't enough, nor is a single die.
        return roll.size() >= 2 && sixes == roll.size();
    case RerollRule::ON_SIX:
        return sixes > 0;
    case RerollRule::NONE:
        break;
    }
    return false;
}

bool RuleEngine::busts_roll_chain(const DieValues& roll, int chain_count, const MatchRules& rules)
{
    // Only a roll that would grant another one can bust. If the limit is 3, a third roll ends the
    // chain badly only when it earns a fourth.
    return chain_count >= B::MAX_CONSECUTIVE_ROLLS && grants_reroll(roll, rules);
}

static bool _is_captive_of(int seat, const Pawn& pawn)
{
    return pawn.state == PawnState::CAPTURED && pawn.captor_id == seat;
}

PawnList RuleEngine::get_captives_of(int seat, const PawnList& all_pawns)
{
    PawnList captives;
    for (const Pawn& pawn : all_pawns)
        if (_is_captive_of(seat, pawn))
            captives.add(pawn);
    return captives;
}

PawnList RuleEngine::release_captives_of(int seat, PawnList& all_pawns)
{
    PawnList released;
    for (Pawn& pawn : all_pawns) {
        if (!_is_captive_of(seat, pawn))
            continue;
        // Building the pawn anew from its id and seat drops its captor and progress along with its
        // state. Changing only the state would leave old values behind.
        pawn = B::create_pawn(pawn.id, pawn.player);
        released.add(pawn);
    }
    return released;
}

int RuleEngine::count_finished_pawns(int seat, const PawnList& all_pawns)
{
    return int(std::count_if(all_pawns.begin(), all_pawns.end(),
        [seat](const Pawn& pawn) { return pawn.player == seat && is_finished(pawn); }));
}

bool RuleEngine::has_player_won(int seat, const PawnList& all_pawns)
{
    return count_finished_pawns(seat, all_pawns) >= B::PAWNS_PER_PLAYER;
}

int RuleEngine::check_victory(const PawnList& all_pawns, const Seats& seats)
{
    // If several seats have all their pawns home, the order of `seats` decides which one is
    // returned.
    const int* winner =
        std::find_if(seats.begin(), seats.end(), [&](int seat) { return has_player_won(seat, all_pawns); });
    return winner == seats.end() ? -1 : *winner;
}

FinishVerdict RuleEngine::resolve_finish(
    const Seats& finish_order, const Seats& remaining_seats, const MatchRules& rules)
{
    // Here the ranking holds only the seats that have finished; the others are not ranked.
    if (rules.win_format == WinFormat::FIRST_TO_FINISH)
        return {true, finish_order};
    if (remaining_seats.size() > 1)
        return {};
    FinishVerdict verdict{true, finish_order};
    // At most one seat is left at this point, and it takes the last place. For example, finish
    // order {2, 0, 3} with seat 1 remaining gives {2, 0, 3, 1}.
    for (const int last : remaining_seats)
        verdict.ranking.add(last);
    return verdict;
}

bool RuleEngine::is_progress_valid_for_state(PawnState state, int progress)
{
    // The ranges don't overlap: HOME_ENTRY_PROGRESS already belongs to the lane, and
    // FINISH_PROGRESS only to FINI. A number that is none of these states leaves the switch and is
    // invalid.
    switch (state) {
    case PawnState::MAISON:
    case PawnState::CAPTURED:
        return progress == -1;
    case PawnState::RING:
        return progress >= 0 && progress < B::HOME_ENTRY_PROGRESS;
    case PawnState::HOME_LANE:
        return progress >= B::HOME_ENTRY_PROGRESS && progress < B::FINISH_PROGRESS;
    case PawnState::FINI:
        return progress == B::FINISH_PROGRESS;
    }
    return false;
}

std::string RuleEngine::validate_scenario_pawn(const Pawn& entry)
{
    if (!is_progress_valid_for_state(entry.state, entry.progress)) {
        // A state without a name is shown as its number, so the message still tells what was
        // entered.
        const std::string state(name_of(entry.state));
        return tr("progress=%s incohérent avec state=%s", entry.progress,
            state.empty() ? std::to_string(int(entry.state)) : state);
    }
    if (entry.state == PawnState::CAPTURED && !B::is_seat(entry.captor_id))
        return tr("captor_id=%s invalide pour un pion CAPTURED", entry.captor_id);
    return {};
}

std::vector<std::string> RuleEngine::validate_scenario(const PawnList& all_pawns)
{
    std::vector<std::string> warnings;
    for (int cell = 0; cell < B::RING_SIZE; cell++) {
        Seats seats;
        for (const Pawn& pawn : get_pawns_on_ring_index(cell, all_pawns))
            if (!seats.contains(pawn.player))
                seats.add(pawn.player);
        // Counts seats, not pawns: four pawns of one seat count once, and two seats on a cell are
        // accepted. A third seat causes the warning.
        if (seats.size() > 2)
            warnings.push_back(tr("Case anneau %d : %d joueurs différents empilés.", cell, seats.size()));
    }
    return warnings;
}
