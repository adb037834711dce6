/*
 * Builds the payloads for the fortune wheel and the stake tables and hands the replies on
 * unchanged. The wheel's calls go through `fortune_wheel_rpc_async` and fail with codes in
 * capitals, while the stake tables use `economy_rpc_async` with codes in small letters.
 */
#include "game/connections/online/calls/backend_transport.h"

Task<Json> BackendTransport::fortune_wheel_state_async(bool has_premium_pass)
{
    return fortune_wheel_rpc_async("rpc_fortune_wheel_state", {{"has_premium_pass", has_premium_pass}});
}

Task<Json> BackendTransport::fortune_wheel_spin_async(
    std::string wheel_id, std::string request_id, bool has_premium_pass, std::string debug_force)
{
    Json payload = {{"wheel_id", wheel_id}, {"request_id", request_id}, {"has_premium_pass", has_premium_pass}};
    // Without a value, the key is absent from the request instead of holding an empty text.
    if (!debug_force.empty())
        payload["debug_force"] = debug_force;
    return fortune_wheel_rpc_async("rpc_fortune_wheel_spin", std::move(payload));
}

Task<Json> BackendTransport::fortune_wheel_claim_async(Json claims)
{
    Json payload = Json::object();
    payload["claims"] = std::move(claims);
    return fortune_wheel_rpc_async("rpc_fortune_wheel_claim", std::move(payload));
}

Task<Json> BackendTransport::fortune_wheel_ad_begin_async(std::string wheel_id)
{
    return fortune_wheel_rpc_async("rpc_fortune_wheel_ad_begin", {{"wheel_id", wheel_id}});
}

Task<Json> BackendTransport::fortune_wheel_ad_complete_async(
    std::string wheel_id, std::string nonce, bool has_premium_pass)
{
    return fortune_wheel_rpc_async("rpc_fortune_wheel_ad_complete",
        {{"wheel_id", wheel_id}, {"nonce", nonce}, {"has_premium_pass", has_premium_pass}});
}

Task<Json> BackendTransport::fortune_wheel_debug_async(Json payload)
{
    // Unlike the claims above, this payload isn't wrapped: the caller's keys form the top level of
    // the request.
    return fortune_wheel_rpc_async("rpc_fortune_wheel_debug", std::move(payload));
}

Task<Json> BackendTransport::fetch_stake_tables_async()
{
    // Without a session, this gives "offline", where the wheel gives "NOT_AUTHENTICATED".
    return economy_rpc_async("rpc_stake_tables");
}
