#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/dice_pool.h"
#include "game/ludo/rules/match_rules.h"
#include "game/ludo/rules/pawn.h"

/// One question to ludo-probe. What it reads is in range or refused: then the answer is the first refusal, and whatever
/// the operation returns is dropped.
class Request {
public:
    explicit Request(const Json& object) : _object(object) { }

    const std::string& refusal() const { return _refusal; }
    void refuse(const std::string& why);

    const Json& value(const char* key) const;
    bool has(const char* key) const { return _object.contains(key); }
    /// `lowest` when refused.
    int number(const char* key, int lowest, int highest) { return _number(value(key), key, lowest, highest); }
    /// False when left out.
    bool flag(const char* key);
    int seat() { return number("seat", 0, 3); }
    /// The house preset when left out.
    MatchRules rules();
    PawnList pawns();
    /// The id under "pawn"; the pawn is on the board.
    Pawn& pawn(PawnList& pawns);
    DicePool dice();
    /// The die of the pool whose id stands under "die".
    Die chosen_die(const DicePool& dice);
    int die_value() { return number("die", 1, MAX_DIE_VALUE); }
    DieValues die_values();
    /// Empty when left out.
    Ids locked(const PawnList& pawns);

private:
    // No die goes further than the whole way.
    static constexpr int MAX_DIE_VALUE = 56;

    int _number(const Json& value, const char* what, int lowest, int highest);
    const Json& _list(const char* key, int longest);

    const Json& _object;
    std::string _refusal;
    Pawn _no_pawn;
};

/// An operation of ludo-probe, named as in the requests. Its body returns the answer; `request` is what it may read.
///
///     OPERATION(count_pawns) { return {{"count", request.pawns().size()}}; }
struct Operation {
    using Answer = Json (*)(Request& request);

    Operation(const char* name, Answer answer);
};

#define OPERATION(name)                                                                                                \
    static Json answer_##name(Request& request);                                                                       \
    static const Operation name##_entry(#name, answer_##name);                                                         \
    static Json answer_##name(Request& request)
