#pragma once
#include "engine/scene/timer.h"
#include "game/connections/online/matches/match_link.h"
#include "game/connections/online/session/saved_account.h"

/// The player's place at the back end: his session, the socket over which he hears what happens, and his account as
/// this device knows it.
///
/// Nothing reaches the network until somebody asks to get online. A player who never signed in is the guest of his
/// device; one who did stays signed in until the back end itself refuses his token.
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
    /// Also when it could not be restored for now.
    bool has_saved_account() const { return !_saved.refresh_token.empty(); }
    bool has_saved_email_account() const { return has_saved_account() && _saved.provider == "email"; }
    const std::string& get_account_email() const { return _saved.email; }
    bool has_confirmed_display_name() const { return !_saved.display_name.empty(); }
    const std::string& get_display_name() const { return _saved.display_name; }
    const std::string& get_account_username() const { return _account_username; }

    // Getting online
    Task<bool> authenticate_device_async();
    /// When it gives true, there is a session.
    Task<bool> ensure_authenticated_async() override;
    /// When it gives true, there are a session and a connected socket. Whoever asks while that is under way shares it.
    Task<bool> ensure_online_ready_async() override;
    /// Of the back end, "https://example.com:443"; "" before somebody wanted to get online.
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

    /// `error` is a French text for the player.
    struct Outcome {
        bool ok = false;
        std::string error;
    };
    Task<Outcome> delete_account_async();

    // Signing in. A guest keeps what he has, unless that account belongs to another player already.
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
    /// Needs a session.
    Task<bool> connect_socket_async();
    /// Closes the socket and forgets the match.
    void disconnect_all();

protected:
    Task<BackendAnswer> call_async(std::string name, Json with) override;
    Task<BackendAnswer> socket_call_async(std::string name, Json with) override;
    Task<BackendAnswer> late_call_async(
        std::string name, Json with, std::function<void(const BackendAnswer&)> late) override;
    void send_to_match(const Json& message) override { _socket->send("match_send", message); }
    void watch_line(bool closely) override;
    Task<bool> confirm_line_async() override;
    /// Waits that long for a request over the socket. The request goes on all the same: `late` hears an answer that
    /// nobody waits for any more, such as a seat in a match.
    Task<BackendAnswer> _await_with_timeout(Task<BackendAnswer> request, double timeout_sec = SOCKET_CALL_TIMEOUT_SEC,
        std::function<void(const BackendAnswer&)> late = nullptr);
    void save_account() override { _save_account_store(_saved.refresh_token, _saved.email); }

private:
    /// What a provider gave the player to prove who he is there.
    struct Credential {
        AccountType type = GOOGLE;
        Json with = Json::object(); ///< as the back end wants it
        std::string email;
        std::string fault; ///< for the player; empty when it is complete
    };

    void ready() override;

    // Which back end
    Task<bool> _ensure_client();
    /// Asks without a session, or with the token of one.
    Task<BackendAnswer> _call(std::string name, Json with, std::string token = "");
    Task<> _on_server_host_changed();

    // Sessions
    Task<bool> _authenticate();
    Task<bool> _get_online();
    enum class Restored { YES, REFUSED, NO_ANSWER };
    Task<Restored> _try_restore_saved_session_async();
    void _take_session(const Json& answer, AccountType type);
    void _hasten_renewal();
    Task<> _renew_session();
    void _save_account_store(const std::string& refresh_token, const std::string& email);
    void _clear_account_store();
    void _forget_account();
    /// Another player from now on.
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
    Task<> _hear_late(Task<BackendAnswer> request, std::function<void(const BackendAnswer&)> late);
    void _on_socket_event(const std::string& name, const Json& body);
    void _on_socket_closed();
    /// Also whoever could not be reached since the game began.
    bool _may_come_back() const { return _session || _wants_line; }
    void _schedule_reconnect();
    Task<> _reconnect();
    void _set_watched(bool is_watched);
    /// Whether it counts as open, but nobody answers at its other end.
    Task<bool> _is_line_dead();
    Task<> _look_after_line();

    struct Session {
        std::string user_id, token, refresh_token;
        std::int64_t expires_at = 0; ///< by the game's clock, in milliseconds
        std::int64_t renewal_due = 0; ///< by the calendar, in seconds
    };

    std::string _server; ///< whose session and socket these are: a host, or "" for the game's own
    std::optional<Endpoint> _endpoint; ///< where that is; nothing before somebody wanted to get online
    Generation _identity; ///< begins anew when the player becomes another one, or nobody
    std::optional<Session> _session;
    std::unique_ptr<BackendSocket> _socket;
    AccountType _account_type = GUEST;
    SavedAccount _saved;
    std::string _account_username;
    std::array<bool, 6> _linked{};
    OneFlight<bool> _authenticating, _getting_online, _connecting;
    Timer _renewal, _reconnection, _next_look;
    bool _wants_line = false; ///< has asked to be online, and not signed out since
    int _reconnect_attempts = 0;
    bool _is_watched = false; ///< the player has the game before him
    int _told_zone = 0; ///< by which the back end counts his days
};
