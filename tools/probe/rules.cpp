#include "game/ludo/rules/as_json.h"
#include "tools/probe/probe.h"

namespace {

/// A position and the dice that its seat may use, which most requests contain.
struct Situation {
    explicit Situation(Request& request)
        : rules(request.rules()),
          pawns(request.pawns()),
          locked(request.locked(pawns)),
          double_six(request.flag("double_six"))
    {
    }
    MatchRules rules;
    PawnList pawns;
    Ids locked;
    bool double_six;
};

}

OPERATION(try_move)
{
    Situation now(request);
    const Pawn& pawn = request.pawn(now.pawns);
    return as_json(RuleEngine::try_move(pawn, request.die_value(), now.pawns, now.double_six, now.rules));
}

OPERATION(apply_move)
{
    Situation now(request);
    Pawn& pawn = request.pawn(now.pawns);
    const MoveResult result = RuleEngine::apply_move(pawn, request.die_value(), now.pawns, now.double_six, now.rules);
    return {{"result", as_json(result)}, {"pawns", as_json(now.pawns)}};
}

OPERATION(try_combined_dice_move)
{
    Situation now(request);
    const Pawn& pawn = request.pawn(now.pawns);
    return as_json(RuleEngine::try_combined_dice_move(pawn, request.die_values(), now.pawns, now.rules));
}

OPERATION(apply_combined_dice_move)
{
    Situation now(request);
    Pawn& pawn = request.pawn(now.pawns);
    const MoveResult result = RuleEngine::apply_combined_dice_move(pawn, request.die_values(), now.pawns, now.rules);
    return {{"result", as_json(result)}, {"pawns", as_json(now.pawns)}};
}

OPERATION(get_selectable_pawn_ids)
{
    const Situation now(request);
    return {{"pawns",
        as_json(RuleEngine::get_selectable_pawn_ids(
            request.seat(), now.pawns, request.dice(), now.locked, now.double_six, now.rules))}};
}

OPERATION(find_wasted_die_ids)
{
    Situation now(request);
    const Pawn& pawn = request.pawn(now.pawns);
    DicePool others = request.dice();
    const Die chosen = request.chosen_die(others);
    others.remove_id(chosen.id);
    return {{"dice",
        as_json(RuleEngine::find_wasted_die_ids(
            request.seat(), now.pawns, pawn.id, chosen.value, others, now.locked, now.double_six, now.rules))}};
}

OPERATION(plan_six)
{
    const Situation now(request);
    return as_json(PawnMovePlanner::plan_six(request.seat(), now.pawns, now.locked, now.double_six, now.rules));
}

OPERATION(plan_die_choice)
{
    Situation now(request);
    const Pawn& pawn = request.pawn(now.pawns);
    const DicePool dice = request.dice();
    return as_json(PawnMovePlanner::plan_die_choice(
        request.seat(), pawn, request.chosen_die(dice), now.pawns, dice, now.locked, now.double_six, now.rules));
}

OPERATION(destinations_for_pawn)
{
    Situation now(request);
    const Pawn& pawn = request.pawn(now.pawns);
    Json destinations = Json::array();
    for (const Destination& destination : PawnMovePlanner::destinations_for_pawn(
             request.seat(), pawn.id, now.pawns, request.dice(), now.locked, now.double_six, now.rules))
        destinations.push_back(as_json(destination));
    return {{"destinations", destinations}};
}

OPERATION(validate_scenario)
{
    return {{"warnings", RuleEngine::validate_scenario(request.pawns())}};
}
