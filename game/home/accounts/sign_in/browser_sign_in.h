#pragma once
#include "engine/net/loopback_listener.h"
#include "engine/scene/node.h"
#include "game/home/accounts/sign_in/sign_in_result.h"
#include <map>

/// A sign-in through the player's browser. Opens the provider's page, waits until the browser is redirected to this
/// device with a code, and exchanges the code for a token.
class BrowserSignIn : public Node {
public:
    static constexpr double CONSENT_TIMEOUT_SEC = 180, REQUEST_READ_TIMEOUT_SEC = 3, HTTP_TIMEOUT_SEC = 20;
    using Fields = std::vector<std::pair<std::string, std::string>>;
    using Query = std::map<std::string, std::string>;

    virtual Task<SignInResult> sign_in_async() = 0;
    /// Returns the query in the first line of an HTTP request.
    static Query parse_redirect_query(std::string_view request_line);

protected:
    /// `service` is the provider's name as players know it.
    explicit BrowserSignIn(const char* service) : _service(service) { }

    SignInResult _fail(std::string message) const { return {.error = std::move(message)}; }
    /// Opens a local port for the redirect. Returns an error message, or "" on success.
    std::string _listen();
    int _port() const { return _server.port(); }
    /// The code from the provider, or an error message.
    struct Redirect {
        std::string code, error = "";
        bool superseded = false; ///< a newer sign-in has taken over
    };
    Task<Redirect> _await_redirect_async(std::string address);
    Task<SignInResult> _exchange_code_async(std::string endpoint, Fields fields);

    virtual bool _is_own_state(const std::string& state) const = 0;
    /// Returns the provider's error code for a player who has refused.
    virtual std::string_view _refusal_code() const = 0;
    bool _cancelled = false;

private:
    Redirect _read_redirect(const Query& query) const;
    Task<std::string> _read_request_line_async();
    Task<> _send_browser_response(bool is_accepted);

    const char* const _service;
    LoopbackListener _server;
};
