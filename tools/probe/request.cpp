#include "game/ludo/rules/board_config.h"
#include "tools/probe/probe.h"
#include <climits>

void Request::refuse(const std::string& why)
{
    if (_refusal.empty())
        _refusal = why;
}

const Json& Request::value(const char* key) const
{
    static const Json NOTHING;
    const auto found = _object.find(key);
    return found == _object.end() ? NOTHING : *found;
}

int Request::_number(const Json& value, const char* name, int lowest, int highest)
{
    const auto number = whole_number(value);
    const bool is_whole = number && (!value.is_number_float() || value.get<double>() == double(*number));
    if (!is_whole)
        refuse(fmt::format("{}: a whole number is expected", name));
    else if (*number < lowest || *number > highest)
        refuse(fmt::format("{}: must lie between {} and {}", name, lowest, highest));
    else
        return int(*number);
    return lowest;
}

const Json& Request::_list(const char* key, int longest)
{
    static const Json EMPTY = Json::array();
    const Json& list = value(key);
    if (!list.is_array())
        refuse(fmt::format("{}: a list is expected", key));
    else if (int(list.size()) > longest)
        refuse(fmt::format("{}: holds more than {} entries", key, longest));
    else
        return list;
    return EMPTY;
}

bool Request::flag(const char* key)
{
    if (!has(key))
        return false;
    const Json& flag = value(key);
    if (!flag.is_boolean())
        refuse(fmt::format("{}: true or false is expected", key));
    return flag == true;
}

MatchRules Request::rules()
{
    const Json& rules = value("rules");
    if (!has("rules") || rules == "tamo")
        return MatchRules::tamo();
    if (rules == "classic")
        return MatchRules::classic();
    if (!rules.is_object())
        refuse(R"(rules: "tamo", "classic" or a dictionary is expected)");
    return MatchRules::from_dict(rules);
}

PawnList Request::pawns()
{
    PawnList pawns;
    for (const Json& entry : _list("pawns", PawnList::CAPACITY)) {
        Request record(entry);
        const Pawn pawn{.id = record.number("id", 0, PawnList::CAPACITY - 1),
            .player = record.number("player", 0, BoardConfig::PLAYER_COUNT - 1),
            .state = PawnState(record.number("state", int(PawnState::MAISON), int(PawnState::CAPTURED))),
            .progress = record.number("progress", -1, BoardConfig::FINISH_PROGRESS),
            .captor_id = record.number("captor_id", -1, BoardConfig::PLAYER_COUNT - 1)};
        if (!record.refusal().empty())
            refuse("pawns: " + record.refusal());
        else if (pawns.find(pawn.id))
            refuse("pawns: two have the same id");
        pawns.add(pawn);
    }
    return pawns;
}

Pawn& Request::pawn(PawnList& pawns)
{
    if (Pawn* pawn = pawns.find(number("pawn", 0, PawnList::CAPACITY - 1)))
        return *pawn;
    refuse("pawn: no such pawn on the board");
    return _no_pawn;
}

DicePool Request::dice()
{
    DicePool dice;
    for (const Json& entry : _list("dice", DicePool::CAPACITY)) {
        Request record(entry);
        const Die die{.id = record.number("id", 0, INT_MAX), .value = record.number("value", 1, MAX_DIE_VALUE)};
        if (!record.refusal().empty())
            refuse("dice: " + record.refusal());
        else if (dice.find(die.id))
            refuse("dice: two have the same id");
        dice.add(die);
    }
    return dice;
}

Die Request::chosen_die(const DicePool& dice)
{
    if (const Die* die = dice.find(number("die", 0, INT_MAX)))
        return *die;
    refuse("die: no such die in the pool");
    return {};
}

DieValues Request::die_values()
{
    DieValues values;
    for (const Json& value : _list("values", DieValues::CAPACITY))
        values.add(_number(value, "values", 1, MAX_DIE_VALUE));
    if (values.empty())
        refuse("values: at least one die is expected");
    return values;
}

Ids Request::locked(const PawnList& pawns)
{
    Ids locked;
    if (!has("locked"))
        return locked;
    for (const Json& entry : _list("locked", PawnList::CAPACITY)) {
        const int id = _number(entry, "locked", 0, PawnList::CAPACITY - 1);
        if (!pawns.find(id))
            refuse("locked: no such pawn on the board");
        if (!locked.contains(id))
            locked.add(id);
    }
    return locked;
}
