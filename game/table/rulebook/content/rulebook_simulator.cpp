/*
 * Plays an example on its own copy of the board and turns every step into a frame. The simulator
 * takes a frame of the situation, then hands the steps in order to one ExampleRun, which asks
 * RuleEngine and PawnMovePlanner what is legal and describes the answer. Pawns, pool, locks and
 * turn carry over from step to step, while text, animation and verdict belong to one step. A move
 * is shown before it is carried out, because the animation needs the pawn where it was.
 */
#include "game/table/rulebook/content/rulebook_simulator.h"
#include "engine/base/translation.h"
#include "game/ludo/rules/as_json.h"
#include "game/ludo/rules/pawn_move_planner.h"
#include "game/ludo/rules/rule_facts.h"
#include <numeric>

using B = BoardConfig;
using Step = RulebookExample::Step;

namespace {

/// One run of an example: the board, the dice and the turn after the steps so far.
class ExampleRun {
public:
    ExampleRun(const RulebookExample& example, const MatchRules& rules);

    /// Returns the present board with the given text.
    RulebookFrame frame(std::string_view say) const;
    RulebookFrame play(const Step& step);

private:
    void _play_die(const Step& step);
    void _play_two_dice(const Step& step);
    /// Also used for refused moves.
    void _show_move(const Pawn& mover, const MoveResult& move, const DieValues& values);
    void _show_attempt(const Pawn& pawn, const MoveResult& refusal, int value);
    int _blocked_progress(const Pawn& pawn, const MoveResult& refusal, int value) const;
    void _carry_out(Pawn& pawn, const MoveResult& move, const Ids& dice);
    void _roll(const DieValues& roll);
    void _list_pawns();
    void _list_dice(int pawn_id);
    void _check_end();

    /// Adds what the rules say about the step to the author's text.
    void _say(const std::string& text) { _result_text += " " + text; }
    // Returns nothing, so a step can stop with `return _fail(...)`. The frame is still made, with
    // the author's text.
    void _fail(std::string error) { _verdict["error"] = std::move(error); }

    void _add_dice(const DieValues& values);
    /// The id of a die is its index in `_pool`.
    DicePool _free_dice() const;
    bool _can_go_on() const;

    // Held by reference: the rules must outlive the run.
    const MatchRules& _rules;
    PawnList _pawns;
    std::vector<RulebookFrame::PoolDie> _pool;
    Ids _locked;
    int _turn_player;
    // Counts the ROLL steps. Dice that the example starts with don't raise it.
    int _roll_chain_count = 0;
    bool _double_six_active;

    // The step under way
    std::string _result_text;
    RulebookAnimation _anim;
    Json _verdict = Json::object();
};

}

static DieValues _values(const std::vector<int>& dice)
{
    DieValues values;
    for (const int value : dice)
        values.add(value);
    return values;
}

ExampleRun::ExampleRun(const RulebookExample& example, const MatchRules& rules)
    : _rules(rules),
      _pawns(example.pawns),
      _turn_player(example.viewer),
      _double_six_active(example.double_six_active)
{
    // These dice skip _roll, so they produce no text and don't set the double six flag; the
    // example gives that flag itself.
    _add_dice(_values(example.dice));
}

RulebookFrame ExampleRun::frame(std::string_view say) const
{
    // Only the author's text is formatted here, since the result text is already finished.
    // Trimming removes the space that _say puts in front if the author wrote nothing.
    return {.caption = trimmed(RuleFacts::format(say) + _result_text),
        .pawns = _pawns,
        .pool = _pool,
        .locked = _locked,
        .anim = _anim,
        .verdict = _verdict};
}

RulebookFrame ExampleRun::play(const Step& step)
{
    // Without this reset, a NOTE would repeat the animation and verdict of the step before it.
    _result_text.clear();
    _anim = {};
    _verdict = Json::object();
    // The turn changes hands before the step is played, so the rules already judge it for the new
    // player.
    if (step.player >= 0)
        _turn_player = step.player;
    switch (step.kind) {
    case Step::NOTE:
        break;
    case Step::MOVE:
        _play_die(step);
        break;
    case Step::COMBINED:
        _play_two_dice(step);
        break;
    case Step::ROLL:
        _roll(_values(step.dice));
        break;
    case Step::OPTIONS:
        _list_pawns();
        break;
    case Step::PAWN_DICE:
        _list_dice(step.pawn);
        break;
    case Step::END_CHECK:
        _check_end();
        break;
    }
    return frame(step.say);
}

// ---------------------------------------------------------------------------------------------------------------------
// The dice of the turn

void ExampleRun::_add_dice(const DieValues& values)
{
    for (const int value : values)
        _pool.push_back({value, false});
}

DicePool ExampleRun::_free_dice() const
{
    DicePool dice;
    // The id also advances over used dice, so that it stays an index into `_pool`. With a used 6
    // and a free 4, the result is a single die with id 1 and value 4.
    for (int id = 0; const auto& [value, is_used] : _pool) {
        if (!is_used)
            dice.add({id, value});
        id++;
    }
    return dice;
}

bool ExampleRun::_can_go_on() const
{
    return RuleEngine::has_any_legal_move(
        _turn_player, _pawns, _free_dice().values(), _locked, _double_six_active, _rules);
}

// ---------------------------------------------------------------------------------------------------------------------
// Moves

static const Die* _find_die(const DicePool& dice, int value)
{
    // Takes the first die of that value; equal dice are interchangeable. The pointer leads into
    // `dice`, so the caller must keep that pool alive and unchanged while using it.
    const Die* found = std::ranges::find(dice, value, &Die::value);
    return found == dice.end() ? nullptr : found;
}

/// `values` are the die that the player chose, and then those that the game plays with it.
static std::string _merge_text(const DieValues& values)
{
    const int sum = std::accumulate(values.begin(), values.end(), 0);
    if (values.size() == 2)
        return tr("Jouer ton %d seul aurait gâché ton %d : le jeu joue les deux dés d'un coup (%d cases).", values[0],
            values[1], sum);
    // Expects at least two values. For 3, 2 and 1, the wasted dice read "2 et ton 1" and the sum
    // is 6.
    std::string wasted = std::to_string(values[1]);
    for (int i = 2; i < values.size(); i++)
        wasted += tr(" et ton ") + std::to_string(values[i]);
    return tr("Jouer ton %d seul aurait gâché ton %s : le jeu joue tous ces dés d'un coup (%d cases).", values[0],
        wasted, sum);
}

void ExampleRun::_play_die(const Step& step)
{
    // A snapshot of the free dice: `die` points into it, and the ids of the plan are looked up in
    // it further down.
    const DicePool dice = _free_dice();
    const Die* die = _find_die(dice, step.die);
    Pawn* pawn = _pawns.find(step.pawn);
    if (!pawn)
        return _fail(filled("pion introuvable : %s", step.pawn));
    if (!die)
        return _fail(filled("aucun dé %d libre dans le pool", step.die));
    // A locked pawn is answered here with its reason; the planner isn't asked and no die is used.
    if (_locked.contains(pawn->id))
        return _show_move(*pawn, {.reason = "pawn_locked_after_capture"}, {die->value});

    // The plan may take more dice than the chosen one, if playing that one alone would waste
    // others.
    const DieChoicePlan plan =
        PawnMovePlanner::plan_die_choice(_turn_player, *pawn, *die, _pawns, dice, _locked, _double_six_active, _rules);
    // Nothing is carried out on this path. _show_move gives a refused move no path, so
    // _show_attempt adds how far the pawn would have come; it has to run second.
    if (!plan.legal) {
        _show_move(*pawn, plan.preview, {die->value});
        return _show_attempt(*pawn, plan.preview, die->value);
    }
    DieValues values;
    for (const int id : plan.die_ids)
        values.add(dice.find(id)->value);
    if (plan.combined)
        _say(_merge_text(values));
    // Must come before _carry_out, which changes the pawn, and before "merged" is set, because
    // _show_move replaces the whole verdict.
    _show_move(*pawn, plan.preview, values);
    _verdict["merged"] = plan.combined;
    _carry_out(*pawn, plan.preview, plan.die_ids);
}

void ExampleRun::_play_two_dice(const Step& step)
{
    Pawn* pawn = _pawns.find(step.pawn);
    if (!pawn || step.dice.size() != 2)
        return _fail("geste combiné mal formé");
    // Each die found is removed from this copy, so a pair needs two separate dice. For 4 and 4
    // with only 4 and 6 in the pool, the second search finds nothing, `dice` keeps one id and the
    // step fails.
    DicePool others = _free_dice();
    Ids dice;
    for (const int value : step.dice)
        if (const Die* die = _find_die(others, value)) {
            dice.add(die->id);
            others.remove_id(die->id);
        }
    const DieValues values = _values(step.dice);
    if (dice.size() != 2)
        return _fail(filled("dés %s absents du pool", as_json(values).dump()));
    const MoveResult move = RuleEngine::try_combined_dice_move(*pawn, values, _pawns, _rules);
    _show_move(*pawn, move, values);
    _carry_out(*pawn, move, dice);
}

void ExampleRun::_carry_out(Pawn& pawn, const MoveResult& move, const Ids& dice)
{
    // _play_two_dice also passes refused moves, which must leave the board and the dice untouched.
    if (!move.legal)
        return;
    carry_out(move, pawn, _pawns, _rules);
    // Has to happen before the free dice are read again below. Otherwise the search for the second
    // six could find the one that was just played.
    for (const int id : dice)
        _pool[std::size_t(id)].is_used = true;
    // Leaving through a barrier uses both sixes.
    if (const DicePool left = _free_dice(); move.gate_break)
        if (const Die* second = _find_die(left, B::ENTRY_DICE_VALUE))
            _pool[std::size_t(second->id)].is_used = true;
    // Later steps hand `_locked` to the rules, which is how a capture limits what this pawn can
    // still do in the run.
    if (move.capture)
        _locked.add(pawn.id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Showing moves

static std::vector<int> _cells(int from, int to)
{
    // Both ends are included: 5 to 7 gives 5, 6, 7. If `from` is greater than `to`, the list is
    // empty.
    std::vector<int> cells;
    for (int progress = from; progress <= to; progress++)
        cells.push_back(progress);
    return cells;
}

void ExampleRun::_show_move(const Pawn& mover, const MoveResult& move, const DieValues& values)
{
    _anim.type = RulebookAnimation::MOVE;
    // A copy, since the pawn on the board may change right after this.
    _anim.mover = mover;
    _anim.values = values;
    _anim.legal = move.legal;
    _anim.pawn_ids = move.victims();
    // A pawn that is set free flies home, so it has no path.
    if (move.legal && mover.state != PawnState::CAPTURED)
        _anim.path = _cells(mover.progress + 1, move.new_progress);
    _say(RuleFacts::describe_result(move, mover));
    // Replaces everything in the verdict, so callers add their own keys afterwards.
    _verdict = as_json(move);
    _verdict["captives"] = _anim.pawn_ids.size();
}

void ExampleRun::_show_attempt(const Pawn& pawn, const MoveResult& refusal, int value)
{
    // With a pawn at 10 that tries a 5 and a barrier at 13, the path is 11, 12, 13: it ends on the
    // blocking cell.
    _anim.blocked_progress = _blocked_progress(pawn, refusal, value);
    _anim.overshoot = refusal.reason == "overshoot_home_center";
    // Without a blocking cell, only a pawn on the ring or in the home lane gets a path. It is cut
    // off at the centre, so an overshooting pawn is shown running up to it and no further.
    const bool is_on_its_way = pawn.state == PawnState::RING || pawn.state == PawnState::HOME_LANE;
    if (_anim.blocked_progress >= 0)
        _anim.path = _cells(pawn.progress + 1, _anim.blocked_progress);
    else if (is_on_its_way)
        _anim.path = _cells(pawn.progress + 1, std::min(pawn.progress + value, B::FINISH_PROGRESS));
}

/// Returns the cell that blocks the move, counted from the pawn's own start; -1 if there is none.
int ExampleRun::_blocked_progress(const Pawn& pawn, const MoveResult& refusal, int value) const
{
    // Turns the ring index into steps from the pawn's own start, the same shift as for places in
    // an example, here with seat 0 as the origin.
    if (refusal.blocking_ring_index >= 0)
        return B::ring_index_of(-pawn.player, refusal.blocking_ring_index);
    // A barrier in the home lane has no ring index, so it is searched for. The cells tested lie
    // strictly between the pawn and its target: a pawn at p that tries a 4 tests those of p + 1 to
    // p + 3 that are not before the home entry. The first barrier wins.
    if (refusal.reason == "path_blocked_by_barrier")
        for (int progress = B::HOME_ENTRY_PROGRESS; progress < pawn.progress + value; progress++)
            if (progress > pawn.progress && RuleEngine::is_home_lane_barrier_at(pawn.player, progress, _pawns, _rules))
                return progress;
    return -1;
}

// ---------------------------------------------------------------------------------------------------------------------
// Rolls and questions

static std::string _roll_text(const DieValues& roll, bool is_bust, bool rerolls)
{
    // Covers games with one die; below this, the roll has exactly two values. A bust is tested
    // before a reroll, because the six that breaks the chain would otherwise read like an ordinary
    // one.
    if (roll.size() != 2)
        return RuleFacts::format(is_bust ? "Troisième {SIX} d'affilée : le tour est annulé."
                : rerolls                ? "Un {SIX} : joue-le, puis relance."
                                         : "Le dé rejoint ta réserve.");
    if (is_bust)
        return RuleFacts::format("Troisième double {SIX} d'affilée : le tour est annulé. Tous les dés sont perdus, "
                                 "aucun pion ne bouge.");
    if (rerolls)
        return RuleFacts::format("Double {SIX} ! Les deux {SIX} restent dans ta réserve et tu relances.");
    if (roll[0] == roll[1])
        return tr("Double %d : aucun effet spécial. Tu joues tes deux dés normalement.", roll[0]);
    return tr("Les deux dés rejoignent ta réserve.");
}

void ExampleRun::_roll(const DieValues& roll)
{
    // The enum's number is the number of dice in a roll. A roll of another size is refused before
    // the chain count or the pool changes.
    if (roll.size() != int(_rules.dice_count))
        return _fail(filled("un lancer = %d dés", int(_rules.dice_count)));
    // Raised before the rules are asked, so that the count includes this roll: the third roll is
    // judged with 3.
    _roll_chain_count++;
    const bool is_bust = RuleEngine::busts_roll_chain(roll, _roll_chain_count, _rules);
    const bool rerolls = !is_bust && RuleEngine::grants_reroll(roll, _rules);
    _anim.type = RulebookAnimation::ROLL;
    _anim.values = roll;
    _anim.bust = is_bust;
    // Needs two dice; a single six doesn't match.
    _anim.double_six = roll == DieValues{B::ENTRY_DICE_VALUE, B::ENTRY_DICE_VALUE};
    _say(_roll_text(roll, is_bust, rerolls));
    // Empties the whole pool, including dice kept from earlier rolls of the chain.
    if (is_bust)
        _pool.clear();
    else {
        _add_dice(roll);
        // Once set, the flag stays set: a later roll without a double six doesn't clear it.
        _double_six_active |= _anim.double_six;
    }
    // Checked after the new dice are in the pool, as they may be what makes a move possible. With
    // a reroll the question is left open, because more dice are coming.
    const bool is_stuck = !is_bust && !rerolls && !_can_go_on();
    if (is_stuck)
        _say(tr("Aucun coup n'est possible : le tour passe au joueur suivant."));
    _verdict = {{"bust", is_bust}, {"reroll", rerolls}, {"turn_passes", is_bust || is_stuck}};
}

void ExampleRun::_list_pawns()
{
    const Ids pawns =
        RuleEngine::get_selectable_pawn_ids(_turn_player, _pawns, _free_dice(), _locked, _double_six_active, _rules);
    _anim.type = RulebookAnimation::OPTIONS;
    _anim.pawn_ids = pawns;
    _verdict["selectable"] = as_json(pawns);
    // Only the text differs between these cases; no pawn is moved here. The planner is asked about
    // identical pawns only if there are at least two to choose from.
    if (pawns.empty())
        _say(tr("Aucun pion ne peut jouer."));
    else if (pawns.size() == 1)
        _say(tr("Un seul pion peut jouer : le jeu le déplace tout seul."));
    else if (PawnMovePlanner::sole_option(pawns, _pawns) >= 0)
        _say(tr("%d pions peuvent jouer, mais ils sont identiques : le jeu en déplace un tout seul.", pawns.size()));
    else
        _say(tr("%d pions peuvent jouer : ils brillent, à toi de choisir.", pawns.size()));
}

void ExampleRun::_list_dice(int pawn_id)
{
    const Pawn* pawn = _pawns.find(pawn_id);
    if (!pawn)
        return _fail("pion introuvable");
    // The ids that the rules return are looked up in this same pool, which turns them back into
    // values for the animation, the verdict and the text.
    const DicePool dice = _free_dice();
    _anim.type = RulebookAnimation::PAWN_DICE;
    _anim.pawn_ids = {pawn_id};
    for (const int id :
        RuleEngine::get_playable_die_ids_for_pawn(*pawn, _pawns, dice, _locked, _double_six_active, _rules))
        _anim.values.add(dice.find(id)->value);
    _verdict["playable_values"] = as_json(_anim.values);
    if (_anim.values.empty())
        _say(tr("Ce pion ne peut jouer aucun dé."));
    else
        _say(tr("Ce pion peut jouer : %s.", fmt::format("{}", fmt::join(_anim.values, ", "))));
}

void ExampleRun::_check_end()
{
    // The number of dice left only selects the wording. Whether the turn passes depends on
    // _can_go_on alone: two free dice that no pawn can play end the turn just as an empty pool
    // does.
    const int dice_left = _free_dice().size();
    const bool goes_on = _can_go_on();
    _anim.type = RulebookAnimation::END_CHECK;
    _verdict["turn_passes"] = !goes_on;
    if (goes_on)
        _say(tr("Il reste un coup possible : le tour continue."));
    else if (dice_left == 0)
        _say(tr("Tous les dés sont joués : le tour passe au joueur suivant."));
    else if (dice_left == 1)
        _say(tr("Le dé restant ne peut plus être joué : il est perdu et le tour passe au joueur suivant."));
    else
        _say(tr("Aucun des dés restants ne peut être joué : ils sont perdus et le tour passe au joueur suivant."));
}

// ---------------------------------------------------------------------------------------------------------------------

std::vector<RulebookFrame> RulebookSimulator::run(const RulebookExample& example, const MatchRules& rules)
{
    ExampleRun run(example, rules);
    // The situation comes first, so three steps give four frames. The list is never empty, and an
    // example without steps gets its conclusion on this frame.
    std::vector<RulebookFrame> frames{run.frame(example.situation)};
    for (const Step& step : example.steps)
        frames.push_back(run.play(step));
    frames.back().conclusion = RuleFacts::format(example.conclusion);
    return frames;
}
