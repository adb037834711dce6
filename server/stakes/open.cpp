/*
 * Opens the tables where players stake coins, and tells clients which there are. A player who may
 * not play there gets the reason in place of the list.
 */
#include "server/stakes/open.h"
#include "server/stakes/stakes.h"

static Reply _tables(Call& call)
{
    if (const std::string why = call.back_end.part<Stakes>().why_closed_to(call.user_id()); !why.empty())
        return refuse("feature_disabled", 403, {{"message", why}});
    Json tables = Json::array();
    for (const auto& table : StakePay::shared().tables) {
        Json prizes = Json::object();
        // The prize if everybody pays: a table of 50 gives 100, 150 or 200 for two, three or four
        // players.
        for (int size = 2; size <= 4; size++)
            prizes[std::to_string(size)] = table.amount * size;
        tables.push_back(
            {{"id", table.id}, {"name", table.display_name}, {"amount", table.amount}, {"prizes", std::move(prizes)}});
    }
    return {{"tables", std::move(tables)}, {"coins", call.back_end.part<Economy>().purse(call.user_id()).coins}};
}

void open_stakes(BackEnd& back_end)
{
    // As a `MatchExtra`, `Stakes` takes part in the matches themselves.
    back_end.provide<MatchExtra>(back_end.start<Stakes>(back_end));
    back_end.calls.add("rpc_stake_tables", _tables, {.feature = "stakes"});
}
