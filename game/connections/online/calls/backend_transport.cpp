/*
 * Sends requests to the back end and turns what comes back into the form that each family of
 * procedures promises. `_ask` sorts a call into one of four outcomes. From these, `json_rpc_async`
 * makes a `CallResult`, while `_raw_rpc` hands on the reply itself or builds a substitute with the
 * family's own error code.
 */
#include "game/connections/online/calls/backend_transport.h"
#include "engine/base/log.h"
#include "game/connections/online/calls/reading.h"

Task<BackendTransport::Asked> BackendTransport::_ask(std::string id, Json payload)
{
    if (!is_authenticated())
        co_return Asked{Asked::NO_SESSION};
    BackendAnswer answer = co_await call_async(id, std::move(payload));
    if (!answer.is_ok())
        co_return Asked{Asked::NO_ANSWER, Json::object(), answer.fault()};
    // A successful answer can still hold a list or a bare value. Its text becomes the fault, so
    // that callers can log it, and `reply` is an empty object.
    if (!answer.body.is_object())
        co_return Asked{Asked::NO_OBJECT, Json::object(), to_text(answer.body)};
    co_return Asked{Asked::ANSWERED, std::move(answer.body)};
}

Task<CallResult> BackendTransport::json_rpc_async(std::string id, Json payload)
{
    Asked call = co_await _ask(id, std::move(payload));
    if (call.outcome == Asked::NO_SESSION)
        co_return CallResult{false, "not_authenticated"};
    if (call.outcome == Asked::NO_ANSWER)
        log_warning("NetworkManager: échec du RPC '{}' ({})", id, call.fault);
    if (call.outcome == Asked::NO_OBJECT)
        log_warning("NetworkManager: réponse RPC '{}' invalide : {}", id, call.fault);
    if (call.outcome != Asked::ANSWERED)
        co_return CallResult{false, "rpc_failed"};
    // `ok` and `error` must be read before the reply is moved into `raw`.
    const bool ok = bool_in(call.reply, "ok");
    std::string error = text_in(call.reply, "error");
    co_return CallResult{ok, std::move(error), std::move(call.reply)};
}

Task<CallResult> BackendTransport::club_rpc_async(std::string id, Json payload)
{
    return json_rpc_async(std::move(id), std::move(payload));
}

Task<Json> BackendTransport::_raw_rpc(
    std::string id, Json payload, std::array<const char*, 3> codes, std::string log_text)
{
    Asked call = co_await _ask(id, std::move(payload));
    if (call.outcome == Asked::NO_ANSWER)
        log_warning("NetworkManager: échec du RPC {} {} ({})", log_text, id, call.fault);
    // The outcome is the index into `codes`, so these must keep the order of the enum: NO_ANSWER
    // is 1, which gives "network_error" for the economy.
    if (call.outcome != Asked::ANSWERED)
        co_return Json{{"ok", false}, {"error", codes[std::size_t(call.outcome)]}};
    co_return std::move(call.reply);
}

Task<Json> BackendTransport::economy_rpc_async(std::string id, Json payload)
{
    return _raw_rpc(std::move(id), std::move(payload), {"offline", "network_error", "server_error"}, "économie");
}

Task<Json> BackendTransport::fortune_wheel_rpc_async(std::string id, Json payload)
{
    return _raw_rpc(std::move(id), std::move(payload), {"NOT_AUTHENTICATED", "NETWORK_ERROR", "SERVER_ERROR"}, "roue");
}
