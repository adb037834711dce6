#pragma once
#include "engine/scene/timer.h"
#include "game/connections/online/calls/backend_transport.h"

/// A back end with prepared replies, for states that would take weeks or need the game's staff.
class PreparedBackEnd final : public BackendTransport {
public:
    std::map<std::string, Json> replies; ///< by the call's name; all other calls fail with "server_error"
    std::vector<std::pair<std::string, Json>> calls; ///< names and payloads of all calls so far
    bool has_session = true;
    double delay = 0; ///< of the replies to all further calls, in seconds

    bool is_authenticated() const override { return has_session; }
    bool is_guest() const override { return false; }
    std::string get_user_id() const override { return has_session ? "me" : ""; }
    bool is_socket_connected() const override { return has_session; }
    Task<bool> ensure_authenticated_async() override { co_return has_session; }
    Task<bool> ensure_online_ready_async() override { co_return has_session; }

protected:
    Task<BackendAnswer> call_async(std::string name, Json with) override
    {
        calls.emplace_back(name, with);
        const auto found = replies.find(name);
        const Json reply = found == replies.end() ? Json{{"ok", false}, {"error", "server_error"}} : found->second;
        if (delay > 0)
            co_await seconds(delay);
        co_return BackendAnswer{200, "", reply};
    }
    Task<BackendAnswer> socket_call_async(std::string name, Json with) override { return call_async(name, with); }
};
