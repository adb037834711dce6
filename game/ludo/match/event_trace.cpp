/*
 * Turns the signals of a match into a list of entries that can be compared or saved. The
 * constructor attaches one generic handler to each signal that for_each_signal visits. When a
 * signal fires, the handler picks an as_json overload for each argument by its type and appends
 * the results, in argument order, under the signal's name.
 */
#include "game/ludo/match/event_trace.h"
#include "game/ludo/match/all_signals.h"
#include "game/ludo/rules/as_json.h"

// The constraint keeps classes and pointers out of this template. Enums are stored as numbers, so
// GameSetup::ONLINE becomes 2.
template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T>
static Json as_json(T value)
{
    if constexpr (std::is_enum_v<T>)
        return int(value);
    else
        return value;
}
static Json as_json(const std::string& text)
{
    return text;
}
static Json as_json(const Json& value)
{
    return value;
}
// Null holds the argument's place in the entry, since a session is recorded only as having been
// passed.
static Json as_json(FreestyleSession*)
{
    return nullptr;
}
static Json as_json(Vec2 point)
{
    return {point.x, point.y};
}
static Json as_json(Vec3 point)
{
    return {point.x, point.y, point.z};
}

// Overloads for the game's own types may follow below, as argument-dependent lookup finds them.
// One for a standard type, such as std::string, must stand above.
template <class T> static Json as_json(const std::vector<T>& list)
{
    Json items = Json::array();
    for (const auto& item : list)
        items.push_back(as_json(item));
    return items;
}
static Json as_json(const std::map<std::string, int>& numbers)
{
    return numbers;
}

static Json as_json(const ShownPawn& pawn)
{
    // Without the cast, this overload would choose itself and recurse for ever.
    Json record = as_json(static_cast<const Pawn&>(pawn));
    if (pawn.held_serial >= 0)
        record["held_serial"] = pawn.held_serial;
    return record;
}

static Json as_json(const MatchRules& rules)
{
    return rules.to_dict();
}

static Json as_json(const ValidationView& view)
{
    return {{"active", view.active}, {"undo_depth", view.undo_depth}, {"can_undo", view.can_undo},
        {"awaiting", view.awaiting}, {"can_validate", view.can_validate}};
}

static Json as_json(const PawnChange& change)
{
    return {{"id", change.from.id}, {"player", change.from.player}, {"from_state", int(change.from.state)},
        {"from_progress", change.from.progress}, {"from_captor", change.from.captor_id},
        {"to_state", int(change.to.state)}, {"to_progress", change.to.progress}, {"to_captor", change.to.captor_id}};
}

static Json as_json(const UndoRecord& record)
{
    return {{"player", record.player}, {"pawn_id", record.pawn_id}, {"die_ids", as_json(record.die_ids)},
        {"values", as_json(record.values)}, {"forms_barrier", record.forms_barrier},
        {"enters_home", record.enters_home}, {"finishes", record.finishes},
        {"captured_ids", as_json(record.captured_ids)}, {"new_state", int(record.new_state)},
        {"new_progress", record.new_progress}, {"changes", as_json(record.changes)}, {"serial", record.serial}};
}

EventTrace::EventTrace(GameEvents& events)
{
    for_each_signal(events, [this](const char* name, auto& signal) {
        // The name is captured as a pointer and copied only when the signal fires, so it must
        // outlive the connection. A turn_ended from 0 to 1 adds "turn_ended" with [0, 1].
        signal.connect(this, [this, name](const auto&... arguments) {
            entries.push_back({name, Json::array({as_json(arguments)...})});
        });
    });
}
