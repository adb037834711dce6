/*
 * Turns what pawns do on the board into spoken lines. Handlers that change a pawn write its new
 * state into _pawns, adjust the counters in _match and _turn, and then either say one line or let
 * _say_best choose among candidates. Order matters: _move_played marks a broken gate before
 * _captured reads the mark, and _captured notes the captor, which the following _pawn_advanced
 * takes so as not to comment on the same move again. _move_undone takes counters back.
 */
#include "game/ludo/rules/rule_engine.h"
#include "game/table/commentary/commentator.h"

using enum PawnState;

// Pawns ---------------------------------------------------------------------------------------------------------------

/// True if the pawn is alone on its cell and an opponent can reach it with one die.
bool Commentator::_is_threatened(const Pawn& pawn) const
{
    constexpr int DIE = 6;
    const int place = RuleEngine::get_ring_index(pawn);
    // Pawns off the ring have a negative index and cannot be threatened.
    if (place < 0)
        return false;
    // Collected instead of returned at once, because a companion on the same cell may come later
    // in the list and still makes the answer false.
    bool is_chased = false;
    for (const Pawn& other : _pawns) {
        const int other_place = RuleEngine::get_ring_index(other);
        if (other_place < 0 || other.id == pawn.id)
            continue;
        if (other.player == pawn.player && other_place == place)
            return false;
        // Adding RING_SIZE keeps the remainder from being negative across the start of the ring: a
        // pawn on 2 with an opponent on RING_SIZE - 1 gives 3. An opponent on the same cell gives
        // 0 and is no threat.
        const int behind = (place - other_place + BoardConfig::RING_SIZE) % BoardConfig::RING_SIZE;
        is_chased |= other.player != pawn.player && behind >= 1 && behind <= DIE;
    }
    return is_chased;
}

// True if the seat has no pawn on the ring or in the home lane, but at least one that is not
// finished. Captives count as stuck, and a seat without pawns gives false.
bool Commentator::_is_stuck_at_home(int seat) const
{
    bool has_pawns = false, has_all_home = true;
    for (const Pawn& pawn : _pawns)
        if (pawn.player == seat) {
            if (pawn.state == RING || pawn.state == HOME_LANE)
                return false;
            has_pawns = true;
            has_all_home &= pawn.state == FINI;
        }
    return has_pawns && !has_all_home;
}

// Counts the pawns as last shown, so a caller that reports an arrival must update _pawns first.
int Commentator::_count_finished(int seat) const
{
    return RuleEngine::count_finished_pawns(seat, _pawns);
}

std::vector<std::pair<int, int>> Commentator::_standings() const
{
    std::vector<std::pair<int, int>> standings;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        int score = 0;
        bool plays = false;
        for (const Pawn& pawn : _pawns)
            if (pawn.player == seat) {
                plays = true;
                // Pawns at 10 and 4 and one in the yard give 11 + 5 + 0 = 16.
                score += pawn.progress + 1; // 0 in the yard and in captivity
            }
        if (plays && _count_finished(seat) < BoardConfig::PAWNS_PER_PLAYER)
            standings.emplace_back(seat, score);
    }
    return standings;
}

/// Comments on the most important situation, or on the first of several equals. Situations without fresh lines come
/// last.
void Commentator::_say_best(const std::vector<Line>& candidates)
{
    // A stale line of priority 9 weighs 0 and loses to a fresh one of priority 2. The catalogue
    // entry is read only for situations with fresh words.
    const auto weight = [this](const Line& line) {
        return has_fresh_words(line.situation, line.seat) ? CommentaryCatalog::find(line.situation)->priority : 0;
    };
    // With no candidates nothing is said, which _pawn_advanced relies on for ordinary moves. If
    // every line is stale, the first one still goes to say().
    if (const auto best = std::ranges::max_element(candidates, {}, weight); best != candidates.end())
        say(best->situation, best->seat);
}

// Moves ---------------------------------------------------------------------------------------------------------------

void Commentator::_move_played(const Pawn& pawn, const MoveResult& result)
{
    // The lookup keeps an id that is not in the match from being used as an index.
    if (result.gate_break && _pawns.find(pawn.id))
        _turn.gates[std::size_t(pawn.id)] = Gate::BROKEN;
}

void Commentator::_captured(const ShownPawn& victim, const ShownPawn& captor)
{
    Pawn* last_shown = _pawns.find(victim.id);
    if (!is_in_match() || !last_shown || !BoardConfig::is_seat(captor.player))
        return;
    // Keeps the state before the capture, since the victim's progress on the ring decides below
    // whether it was close to arriving.
    const Pawn before = std::exchange(*last_shown, Pawn(victim));
    _match.captor = captor.id;
    _turn.captures++;
    Seat& loser = _match.seats[std::size_t(victim.player)];
    Seat& winner = _match.seats[std::size_t(captor.player)];
    loser.suffered++;
    // It is a revenge if the victim's seat was the last to capture one of the winner's pawns.
    // Clearing the note allows one revenge per capture: after seat 2 captures seat 0, only the
    // first answer of seat 0 counts, and seat 2 may then take revenge in turn.
    const bool is_revenge = winner.last_captor == victim.player;
    if (is_revenge)
        winner.last_captor = -1;
    loser.last_captor = captor.player;

    // A pawn that broke a gate this turn gets the gate line at its first capture and silence at
    // later ones. The counters above have changed in either case.
    if (_pawns.find(captor.id))
        if (Gate& gate = _turn.gates[std::size_t(captor.id)]; gate != Gate::NONE) {
            if (std::exchange(gate, Gate::TOLD) == Gate::BROKEN)
                say("porte_detruite", captor.player);
            return;
        }
    constexpr int OFTEN = 3;
    std::vector<Line> candidates;
    if (is_revenge)
        candidates.push_back({"capture_revanche", captor.player});
    if (loser.suffered >= OFTEN)
        candidates.push_back({"capture_repetee", victim.player});
    if (before.state == RING && before.progress >= NEAR_FINISH_PROGRESS)
        candidates.push_back({"capture_avant_arrivee"});
    if (_turn.captures >= 2)
        candidates.push_back({"capture_double"});
    // Only captures without a special candidate switch between the two ordinary lines.
    if (candidates.empty())
        _is_sorry = !_is_sorry;
    // Added last, so that it loses ties to the special lines but can still win when they have no
    // fresh words.
    candidates.push_back({_is_sorry && !deterministic ? "dommage" : "capture"});
    _say_best(candidates);
}

void Commentator::_pawn_advanced(
    const ShownPawn& pawn, PawnState from, int from_progress, PawnState to, int to_progress, int distance)
{
    // Taken before the early return, so that an advance which is ignored cannot leave a captor
    // behind for a later one.
    const bool has_captured = std::exchange(_match.captor, -1) == pawn.id;
    Pawn* last_shown = _pawns.find(pawn.id);
    if (!is_in_match() || !last_shown)
        return;
    // Must be measured before the pawn's new place is stored, or the threat it has escaped would
    // be lost.
    const bool was_threatened = from == RING && _is_threatened(*last_shown);
    *last_shown = pawn;
    if (from == CAPTURED)
        return void(say("liberation", pawn.player));
    if (from == MAISON) {
        // Counted even when the exit captures, so the next exit is still the second one.
        _turn.exits++;
        if (!has_captured)
            say(_turn.exits == 2 ? "sortie_deux" : "sortie", pawn.player);
        return;
    }
    if (has_captured)
        return;

    std::vector<Line> candidates;
    // Danger is tested before flight: a pawn that moves from one threat into another is in danger,
    // not saved.
    if (from == RING && to == HOME_LANE)
        candidates.push_back({"couloir", pawn.player});
    else if (to == RING && _is_threatened(*last_shown))
        candidates.push_back({"danger", pawn.player});
    else if (to == RING && was_threatened)
        candidates.push_back({"fuite", pawn.player});
    // Adds up over the turn: moves of 4 and 6 by one pawn reach 10, and the second earns the
    // praise. The flag is set even if _say_best then prefers another line, so praise is proposed
    // once a turn.
    int& covered = _turn.distances[std::size_t(pawn.id)];
    covered += distance;
    if (covered >= BIG_MOVE && !std::exchange(_turn.is_praised, true))
        candidates.push_back({"bravo", pawn.player});
    _say_best(candidates);
}

void Commentator::_pawn_finished(const ShownPawn& pawn)
{
    Pawn* last_shown = _pawns.find(pawn.id);
    if (!is_in_match() || !last_shown)
        return;
    *last_shown = pawn;
    // Includes the pawn that has just been stored.
    const int count = _count_finished(pawn.player);
    // _standings leaves out seats that have finished, so this finds an opponent who needs just one
    // more pawn.
    const bool is_duel = std::ranges::any_of(_standings(),
        [&](const auto& other) { return other.first != pawn.player && _count_finished(other.first) == 3; });
    static constexpr const char* BY_COUNT[] = {"arrivee", "arrivee_2", "arrivee_3"};
    // Tested first, because a count of 3 also has an ordinary line. A count above 3 gets none
    // here.
    if (count == 3 && is_duel)
        say("duel_final", pawn.player);
    else if (count >= 1 && count <= 3)
        say(BY_COUNT[count - 1], pawn.player);
}

/// Also takes back what was counted for the move.
void Commentator::_move_undone(const UndoRecord& undone)
{
    // In each change, `to` is the state that the undo restores, so an undone exit reads as RING to
    // MAISON.
    for (const PawnChange& change : undone.changes) {
        Pawn* last_shown = _pawns.find(change.to.id);
        if (!last_shown)
            continue;
        *last_shown = change.to;
        if (undone.captured_ids.contains(change.to.id)) {
            Seat& victim = _match.seats[std::size_t(change.to.player)];
            victim.suffered = std::max(victim.suffered - 1, 0);
            if (victim.last_captor == undone.player)
                victim.last_captor = -1;
        }
        if (change.to.id == undone.pawn_id && change.from.state == RING && change.to.state == MAISON)
            _turn.exits = std::max(_turn.exits - 1, 0);
    }
    _turn.captures = std::max(_turn.captures - undone.captured_ids.size(), 0);
    if (_pawns.find(undone.pawn_id))
        _turn.gates[std::size_t(undone.pawn_id)] = Gate::NONE;
    // Otherwise the next advance of the same pawn would pass for the landing of a capture.
    _match.captor = -1;
}

// Reasons are compared as exact text. One that is not listed here stays without a comment.
void Commentator::_move_blocked(std::string_view reason)
{
    if (reason == "overshoot_home_center")
        say("compte_exact_rate");
    else if (reason == "start_tile_blocked_by_enemy_barrier" || reason == "path_blocked_by_barrier"
        || reason == "landing_blocked_enemy_barrier")
        say("barriere_bloque");
}
