#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/dice_pool.h"
#include "game/ludo/rules/match_rules.h"
#include "game/ludo/rules/pawn.h"

/// A request to ludo-probe. Values are checked when they are read. If one is refused, the answer is the first refusal,
/// and the operation's result is ignored.
class Request {
public:
    explicit Request(const Json& object) : _object(object) { }

    const std::string& refusal() const { return _refusal; }
    void refuse(const std::string& why);

    const Json& value(const char* key) const;
    bool has(const char* key) const { return _object.contains(key); }
    /// Returns `lowest` if the number is refused.
    int number(const char* key, int lowest, int highest) { return _number(value(key), key, lowest, highest); }
    /// Returns false if the key is missing.
    bool flag(const char* key);
    int seat() { return number("seat", 0, 3); }
    /// Returns the Tamo rules if the key is missing.
    MatchRules rules();
    PawnList pawns();
    /// Returns the pawn whose id is given as "pawn". It is on the board.
    Pawn& pawn(PawnList& pawns);
    DicePool dice();
    /// Returns the die of the pool whose id is given as "die".
    Die chosen_die(const DicePool& dice);
    int die_value() { return number("die", 1, MAX_DIE_VALUE); }
    DieValues die_values();
    /// Returns no ids if the key is missing.
    Ids locked(const PawnList& pawns);

private:
    // No die moves a pawn further than the whole way.
    static constexpr int MAX_DIE_VALUE = 56;

    int _number(const Json& value, const char* name, int lowest, int highest);
    const Json& _list(const char* key, int longest);

    const Json& _object;
    std::string _refusal;
    Pawn _no_pawn;
};

/// An operation of ludo-probe, with the name that requests use. Its body reads `request` and returns the answer.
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
