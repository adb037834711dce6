#pragma once
#include "engine/scene/timer.h"
#include "game/connections/online/matches/match_link.h"
#include "game/connections/online/session/saved_account.h"

/// The player's session at the back end, the socket for calls and events, and the account as this device knows it.
///
/// Nothing is sent before the game asks to get online. A player who has never signed in is the guest of the device.
/// After signing in, players stay signed in until the back end itself refuses their token.
class NetworkManager : public MatchLink {
public:
    enum AccountType { GUEST, EMAIL, GOOGLE, APPLE, GAME_CENTER, FACEBOOK };

    ~NetworkManager() override;

    // The account
    bool is_authenticated() const override;
    bool is_guest() const override { return _account_type == GUEST; }
    bool is_google() const { return _account_type == GOOGLE; }
    bool is_apple() const { return _account_type == APPLE; }
    bool is_game_center() const { return _account_type == GAME_CENTER; }
    bool is_facebook() const { return _account_type == FACEBOOK; }
    std::string get_user_id() const override { return _session ? _session->user_id : ""; }
    bool has_account() const override { return is_authenticated() ? !is_guest() : has_saved_account(); }
    /// Also true if the account can't be restored for now.
    bool has_saved_account() const { return !_saved.refresh_token.empty(); }
    bool has_saved_email_account() const { return has_saved_account() && _saved.provider == PROVIDER_EMAIL; }
    const std::string& get_account_email() const { return _saved.email; }
    bool has_confirmed_display_name() const { return !_saved.display_name.empty(); }
    const std::string& get_display_name() const { return _saved.display_name; }
    const std::string& get_account_username() const { return _account_username; }

    // Getting online
    Task<bool> authenticate_device_async();
    /// Returns true if there is a session afterwards.
    Task<bool> ensure_authenticated_async() override;
    /// Returns true if there are a session and a connected socket afterwards. Calls made while another is running share
    /// its result.
    Task<bool> ensure_online_ready_async() override;
    /// Returns the back end's address, such as "https://example.com:443", or "" before the game first wanted to get
    /// online.
    std::string back_end_address() const { return _endpoint ? _endpoint->address() : ""; }

    // The account at the back end
    struct FetchedAccount {
        bool ok = false;
        std::string display_name, username;
        std::string error; ///< "unauthenticated", "network" or "no_user"
    };
    Task<FetchedAccount> fetch_account_async();
    Task<bool> set_display_name_async(std::string display_name);
    Task<> logout_async();

    /// `error` is a text for the player.
    struct Outcome {
        bool ok = false;
        std::string error;
    };
    Task<Outcome> delete_account_async();

    // Signing in. Guests keep what they have, unless the account already belongs to another player.
    Task<Outcome> signup_email_async(std::string email, std::string password);
    Task<Outcome> login_email_async(std::string email, std::string password);
    Task<Outcome> authenticate_google_async(std::string id_token);
    Task<Outcome> authenticate_apple_async(std::string token);
    Task<Outcome> authenticate_facebook_async(std::string token);
    Task<Outcome> authenticate_game_center_async(Json payload);

    // Further ways to sign in to the same account
    Task<Outcome> link_google_async(std::string id_token);
    Task<Outcome> link_apple_async(std::string id_token);
    Task<Outcome> link_facebook_async(std::string token);
    Task<Outcome> link_game_center_async(Json payload);
    Task<Outcome> unlink_google_async(std::string id_token);
    Task<Outcome> unlink_apple_async(std::string id_token);
    Task<Outcome> unlink_facebook_async(std::string token);
    Task<Outcome> unlink_game_center_async(Json payload);
    bool is_google_linked() const { return _linked[GOOGLE]; }
    bool is_apple_linked() const { return _linked[APPLE]; }
    bool is_game_center_linked() const { return _linked[GAME_CENTER]; }
    bool is_facebook_linked() const { return _linked[FACEBOOK]; }

    // The socket
    static constexpr double SOCKET_CALL_TIMEOUT_SEC = 8, RECONNECT_BASE_DELAY_SEC = 2, RECONNECT_MAX_DELAY_SEC = 60;
    bool is_socket_connected() const override { return _socket && _socket->is_open(); }
    /// Requires a session.
    Task<bool> connect_socket_async();
    Task<bool> confirm_line_async() override;
    /// Closes the socket and forgets the match.
    void disconnect_all();

protected:
    Task<BackendAnswer> call_async(std::string name, Json with) override;
    Task<BackendAnswer> socket_call_async(std::string name, Json with) override;
    Task<BackendAnswer> late_call_async(
        std::string name, Json with, std::function<void(const BackendAnswer&)> late) override;
    void send_to_match(const Json& message) override { _socket->send("match_send", message); }
    void watch_line(bool closely) override;
    /// Waits for a request over the socket until the timeout. The request goes on after that: `late` is called if it
    /// still succeeds, since it may have taken a seat in a match, for example.
    Task<BackendAnswer> _await_with_timeout(Task<BackendAnswer> request, double timeout_sec = SOCKET_CALL_TIMEOUT_SEC,
        std::function<void(const BackendAnswer&)> late = nullptr);
    void save_account() override { _save_account_store(_saved.refresh_token, _saved.email); }

private:
    /// Indexed by AccountType.
    static constexpr std::array<const char*, 6> PROVIDERS = {
        "", PROVIDER_EMAIL, PROVIDER_GOOGLE, PROVIDER_APPLE, PROVIDER_GAME_CENTER, PROVIDER_FACEBOOK};
    static AccountType _type_of(const std::string& provider);

    /// The player's proof of identity from a provider.
    struct Credential {
        AccountType type = GOOGLE;
        Json with = Json::object(); ///< as the back end expects it
        std::string email;
        std::string fault; ///< text for the player; "" if nothing is missing
    };

    void ready() override;

    // Choosing the back end
    Task<bool> _ensure_client();
    /// Calls the back end without a session, or with the token of one.
    Task<BackendAnswer> _call(std::string name, Json with, std::string token = "");
    Task<> _on_server_host_changed();

    // Sessions
    Task<bool> _authenticate();
    Task<bool> _get_online();
    enum class Restored { YES, REFUSED, NO_ANSWER };
    Task<Restored> _try_restore_saved_session_async();
    void _start_session(const Json& answer, AccountType type);
    void _hasten_renewal();
    Task<> _renew_session();
    void _save_account_store(const std::string& refresh_token, const std::string& email);
    void _clear_account_store();
    void _forget_account();
    /// Signs in another player.
    void _switch_to(const Json& session, AccountType type, const std::string& email);
    void _end_session();

    // Providers
    static Credential _token_credential(AccountType type, const std::string& token);
    static Credential _game_center_credential(const Json& payload);
    Task<Outcome> _authenticate_social_async(Credential credential);
    Task<Outcome> _link(Credential credential);
    Task<Outcome> _unlink(Credential credential);

    // The socket
    Task<bool> _connect_socket();
    Task<> _await_late(Task<BackendAnswer> request, std::function<void(const BackendAnswer&)> late);
    void _on_socket_event(const std::string& name, const Json& body);
    void _on_socket_closed();
    /// Also true if the back end hasn't been reached since the game started.
    bool _may_reconnect() const { return _session || _wants_line; }
    void _schedule_reconnect();
    Task<> _reconnect();
    void _set_focus(bool has_focus);
    /// Returns true if the socket seems to be open, but the back end doesn't answer.
    Task<bool> _is_line_dead();
    Task<> _check_line();

    struct Session {
        std::string user_id, token, refresh_token;
        std::int64_t expires_at = 0; ///< by the game's clock, in milliseconds
        std::int64_t renewal_due = 0; ///< Unix time in seconds
    };

    std::string _server; ///< the host of the session and the socket; "" for the back end inside the game
    std::optional<Endpoint> _endpoint; ///< its address; empty before the game first wanted to get online
    Generation _identity; ///< changes when another player signs in, or when the player signs out
    std::optional<Session> _session;
    std::unique_ptr<BackendSocket> _socket;
    AccountType _account_type = GUEST;
    SavedAccount _saved;
    std::string _account_username;
    std::array<bool, 6> _linked{};
    OneFlight<bool> _authenticating, _getting_online, _connecting;
    Timer _renewal, _reconnection, _next_line_check;
    bool _wants_line = false; ///< the game has asked to get online, and the player hasn't signed out since
    int _reconnect_attempts = 0;
    bool _has_focus = false;
    int _sent_zone = 0; ///< the time zone by which the back end counts the player's days
};
