#include "engine/scene/tree.h"
#include "game/ludo/match/event_trace.h"
#include "game/ludo/match/headless_match.h"
#include "game/ludo/match/open.h"
#include "game/ludo/rules/as_json.h"
#include "tools/probe/probe.h"

static HeadlessMatch::Players _players_in(Request& request)
{
    static constexpr std::string_view DIFFICULTIES[] = {"RANDOM", "GREEDY", "HEURISTIC"};
    HeadlessMatch::Players players;
    const Json& seats = request.value("seats");
    int count = 0;
    if (!seats.is_array() || seats.size() != players.size()) {
        request.refuse("seats: a list of four is expected");
        return players;
    }
    for (std::size_t seat = 0; seat < players.size(); seat++) {
        if (seats[seat].is_null())
            continue;
        const auto* found = std::ranges::find_if(DIFFICULTIES, [&](auto name) { return seats[seat] == name; });
        if (found == std::end(DIFFICULTIES))
            request.refuse(R"(seats: "RANDOM", "GREEDY", "HEURISTIC" or null is expected)");
        players[seat] = AiDifficulty(found - DIFFICULTIES);
        count++;
    }
    if (count < 2)
        request.refuse("seats: at least two players are expected");
    return players;
}

/// Plays a whole match of computer players.
OPERATION(match)
{
    const HeadlessMatch::Players players = _players_in(request);
    MatchRules rules = request.rules();
    if (request.has("win_format"))
        rules.win_format = WinFormat(request.number("win_format", 0, 1));
    const Json& seed = request.value("seed");
    if (!seed.is_number_integer())
        request.refuse("seed: a whole number is expected");
    const bool is_traced = request.flag("trace");
    if (!request.refusal().empty())
        return {};

    Tree tree;
    open_match(tree);
    std::optional<EventTrace> trace;
    if (is_traced)
        trace.emplace(service<GameEvents>());
    auto& match = tree.root().add<HeadlessMatch>();
    match.open(players, rules, seed.get<std::uint64_t>());
    const MatchOutcome outcome = match.run();
    Json answer{{"ranking", as_json(outcome.ranking)}, {"turns", outcome.turns}, {"rolls", outcome.rolls},
        {"captures", outcome.captures}, {"signature", fmt::format("{:016x}", outcome.signature)}};
    if (trace) {
        Json& events = answer["events"] = Json::array();
        for (EventTrace::Entry& entry : trace->entries)
            events.push_back({{"signal", entry.signal}, {"args", std::move(entry.args)}});
    }
    return answer;
}
