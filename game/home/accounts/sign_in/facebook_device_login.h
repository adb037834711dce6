#pragma once
#include "engine/scene/node.h"
#include "game/home/accounts/sign_in/auth_config.h"
#include "game/home/accounts/sign_in/sign_in_result.h"

struct HttpReply;

/// Signs in with Facebook without a redirect: the player enters a short code on Facebook's page, while the game asks
/// Facebook repeatedly for the result.
class FacebookDeviceLogin final : public Node {
public:
    static constexpr std::string_view GRAPH_VERSION = "v19.0";
    static constexpr double MAX_POLL_SEC = 300, HTTP_TIMEOUT_SEC = 20;

    explicit FacebookDeviceLogin(FacebookAuthConfig config) : _config(std::move(config)) { }
    Task<SignInResult> sign_in_async(std::string scope);

    struct Verification {
        std::string user_code, verification_uri, verification_uri_complete;
    };
    /// Emitted when the code is known, just before its page opens.
    Signal<Verification> verification_ready;

private:
    struct Outcome {
        Json json;
        std::string error; ///< "" on success
        int error_subcode = 0;
    };
    Task<Outcome> _ask(std::string path, std::string name, std::string value);
    static Outcome _read(const HttpReply& reply);
    Task<SignInResult> _poll(std::string code, double interval, double window);
    void _show(const Json& codes);

    const FacebookAuthConfig _config;
};
