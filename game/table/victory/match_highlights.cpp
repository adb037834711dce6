/*
 * Keeps a tally for each seat while a match runs and turns one seat's tally into cards afterwards.
 * Captures and barriers arrive through signals of their own, while destroyed doors are recognised
 * in validated moves. A new match context clears all tallies; `moments_for` only reads them.
 */
#include "game/table/victory/match_highlights.h"
#include "engine/base/translation.h"
#include "game/ludo/match/game_events.h"

void MatchHighlights::attach(GameEvents& events)
{
    events.match_context_started.connect(this, &MatchHighlights::reset);
    events.move_validated.connect(this, &MatchHighlights::_on_move_validated);
    events.pawn_captured.connect(
        this, [this](const Pawn& victim, const Pawn& captor) { record_capture(victim.player, captor.player); });
    events.barrier_set_changed.connect(
        this, [this](int owner, const Ids& created) { record_barriers(owner, created.size()); });
}

void MatchHighlights::record_capture(int victim_seat, int captor_seat)
{
    // The seats are checked separately, so a loss counts even if the captor's seat is invalid.
    if (BoardConfig::is_seat(captor_seat))
        _tallies[std::size_t(captor_seat)].captures++;
    if (BoardConfig::is_seat(victim_seat))
        _tallies[std::size_t(victim_seat)].losses++;
}

void MatchHighlights::record_door(int seat, int victims)
{
    if (!BoardConfig::is_seat(seat))
        return;
    Tally& tally = _tallies[std::size_t(seat)];
    tally.doors++;
    // A maximum, not a sum: exits with 2 and then 3 victims give `doors` 2 and `most_at_door` 3.
    tally.most_at_door = std::max(tally.most_at_door, victims);
}

void MatchHighlights::record_barriers(int seat, int created)
{
    if (BoardConfig::is_seat(seat))
        _tallies[std::size_t(seat)].barriers += std::max(created, 0);
}

void MatchHighlights::_on_move_validated(const Pawn& pawn, int, const MoveResult& result)
{
    // The extra pawns come on top of a first one, so two extras make 3 victims. A broken gate
    // without extras isn't counted.
    if (result.gate_break && !result.extra_captured_pawns.empty())
        record_door(pawn.player, 1 + result.extra_captured_pawns.size());
}

std::string_view MatchHighlights::capture_heat_label(int captures)
{
    // Tested from the top down: 5 or more, 3 to 4, 1 to 2, then 0.
    if (captures >= 5)
        return "Éruption";
    if (captures >= 3)
        return "Ça brûle";
    return captures >= 1 ? "Ça chauffe" : "Pacifique";
}

std::vector<MatchHighlights::Card> MatchHighlights::moments_for(int seat, bool won) const
{
    // An invalid seat yields an empty tally, and so no cards.
    const Tally tally = _tally(seat);
    std::vector<Card> cards;
    if (is_comeback(seat, won))
        cards.push_back(
            {COMEBACK, tr("REMONTADA"), tr("%d pions perdus", tally.losses), tr("…et la victoire quand même"), true});
    if (has_rare(seat))
        cards.push_back({RARE, tr("SITUATION RARE"),
            tally.doors == 1 ? tr("Porte détruite") : tr("%d portes détruites", tally.doors),
            tally.most_at_door > 1 ? tr("%d pions capturés d'un coup", tally.most_at_door)
                                   : tr("un coup qu'on ne voit pas souvent"),
            true});
    if (tally.captures > 0)
        cards.push_back({HEAT, tr("TES CAPTURES"), tr(capture_heat_label(tally.captures)),
            tally.captures == 1 ? tr("1 capture") : tr("%d captures", tally.captures)});
    if (tally.barriers >= MIN_BARRIERS)
        cards.push_back({BARRIERS, tr("BARRIÈRES"), std::to_string(tally.barriers), tr("barrières formées")});
    // Losses appear on one card at most. With 3 losses, a winner gets the comeback and a loser
    // this card.
    if (!is_comeback(seat, won) && tally.losses >= MIN_HITS_TAKEN)
        cards.push_back({HITS_TAKEN, tr("COUPS ENCAISSÉS"), std::to_string(tally.losses),
            won ? tr("et toujours debout") : tr("et tu étais encore là")});
    // Has to come before the reversal, because the least important cards are still at the end. Of
    // comeback, rare, heat and barriers, the barriers go, and the comeback is shown last.
    if (cards.size() > MAX_CARDS)
        cards.resize(MAX_CARDS);
    std::ranges::reverse(cards);
    return cards;
}
