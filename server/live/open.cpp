/*
 * Answers two calls from live data: "rpc_live_stats" for what the game shows about players, events
 * and winners, and "health" for those who watch over the server. open_live() starts `LiveFigures`,
 * which other modules fill, and registers both.
 */
#include "server/live/open.h"
#include "server/accounts/accounts.h"
#include "server/base/health_sign.h"
#include "server/live/live_figures.h"

static Reply _live_stats(Call& call)
{
    const auto& figures = call.back_end.part<LiveFigures>();
    const int count = call.back_end.lines.player_count();
    Json events = Json::array(), entries = Json::array();
    // Events without participants are listed as well, with "show" false.
    for (const auto& [id, participants] : figures.participants)
        events.push_back({{"id", id}, {"show", participants > 0}, {"participants", participants}, {"capped", false}});
    // Names are looked up now, not when the player won. Whole seconds are rounded down: 12,999 ms
    // ago gives 12.
    for (const auto& winner : figures.winners())
        entries.push_back({{"name", player_name(call.back_end, winner.user_id)},
            {"agoS", (call.now() - winner.won_at_ms) / 1000}, {"mode", winner.mode}, {"eventId", winner.event_id}});
    // A player who is alone needs no reminder of it.
    return {
        {"online", {{"show", count > 1}, {"count", count}, {"inGame", figures.players_in_match()}, {"capped", false}}},
        {"events", std::move(events)}, {"feed", {{"show", !entries.empty()}, {"entries", entries}}}};
}

/// Whether changes can be stored. A full disk refuses them, while everything else goes on.
static Json _storage(const BackEnd& back_end)
{
    constexpr std::uintmax_t MEGABYTE = 1'000'000;
    std::error_code error;
    // With `error`, a failure doesn't throw; the free space is then given as 0.
    const auto disk = std::filesystem::space(back_end.settings.folder, error);
    return {{"changes", back_end.database.changes()}, {"refused_changes", back_end.database.refusals()},
        {"log_pages", back_end.database.log_pages()}, {"free_megabytes", error ? 0 : disk.available / MEGABYTE}};
}

static Reply _health(Call& call)
{
    const BackEnd& back_end = call.back_end;
    Json health{{"seconds", back_end.clock.milliseconds() / 1000}, {"players", back_end.lines.player_count()},
        {"lines", back_end.lines.count()}, {"in_match", back_end.part<LiveFigures>().players_in_match()}};
    health.update(_storage(back_end));
    health["refused_sign_ins"] = back_end.calls.refused_sign_ins();
    // Other modules add their own signs through `HealthSign`, after the common ones, so they could
    // overwrite a key of the same name.
    for (HealthSign* sign : back_end.all<HealthSign>())
        sign->add_to(health);
    return health;
}

void open_live(BackEnd& back_end)
{
    auto& figures = back_end.start<LiveFigures>();
    // Deleted players must leave the list of winners, which would otherwise still refer to them.
    back_end.part<Accounts>().deleted.connect(
        [&figures](const std::string& user_id) { figures.forget_winner(user_id); });
    back_end.calls.add("rpc_live_stats", _live_stats);
    back_end.calls.add("health", _health, {.who = CallRules::WATCHERS});
}
