#pragma once
#include "server/base/call.h"

/// The public data of a player.
struct KnownPlayer {
    std::string id, username, display_name, avatar_url, location;
    /// The name to use in texts. Guests without a name of their own get the made-up one that they have in matches.
    std::string name() const;
};
Json as_json(const KnownPlayer& player);
/// Returns the player's `KnownPlayer::name`, or "" if there is no such player.
std::string player_name(const BackEnd& back_end, const std::string& user_id);

/// All accounts, the ways in which players sign in, and who is signed in.
class Accounts final : public Authenticator {
public:
    explicit Accounts(BackEnd& back_end);

    // Players
    std::optional<KnownPlayer> find(const std::string& user_id) const;
    /// Returns players whose name begins with `beginning`, ignoring case and accents, or whose user name is exactly
    /// `beginning`. Leaves out guests.
    std::vector<KnownPlayer> search(const std::string& beginning, int most) const;
    void rename(const std::string& user_id, const std::string& display_name);
    /// Emitted before a player is deleted, while all their data still exists.
    Signal<std::string> leaves;
    /// Emitted when the player and all their data have been deleted.
    Signal<std::string> deleted;
    void remove(const std::string& user_id);

    /// A way to sign in: the provider, such as "device", "email" or "google", and the player's id there.
    struct Proof {
        std::string provider;
        std::string subject;
    };
    /// Returns the player who signs in like this, or "" if nobody does.
    std::string owner_of(const Proof& proof) const;
    std::string password_of(const Proof& proof) const;
    /// Creates a player who signs in like this, and returns the player's id.
    std::string create(const Proof& proof, const std::string& password = "");
    /// Adds a way to sign in, which makes a guest's account a lasting one. The device still opens the account until
    /// `unlink_device`.
    void link(const std::string& user_id, const Proof& proof, const std::string& password = "");
    /// Call this when the game on the device has another way to sign in: the device alone no longer opens the account.
    /// Does nothing for guests, who have no other way.
    void unlink_device(const std::string& user_id, const std::string& device);
    /// Returns false if it is the last way to sign in, which stays.
    bool unlink(const std::string& user_id, const Proof& proof);

    // Sessions. Only the hashes of their tokens are stored.
    static constexpr std::int64_t TOKEN_LIFE = 24 * 3600, REFRESH_LIFE = 90 * 24 * 3600; ///< seconds
    static constexpr int MOST_SESSIONS = 10; ///< per player; the oldest is closed
    /// Returns the reply to a sign-in: the player's id and the new tokens.
    Json open_session(const std::string& user_id);
    /// Returns a new token, or nothing if the refresh token is unknown or has expired. After the clock has leapt,
    /// expired ones are accepted for a day, as it may be wrong and games forget a refused account. The refresh token
    /// stays valid, so that a lost reply costs nobody their account.
    std::optional<Json> renew_session(const std::string& refresh_token);
    void close_session(const std::string& session);
    const Asker* identify(std::string_view token) override;
    bool is_guest(const std::string& user_id) override;

private:
    static constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;
    struct Known {
        Asker asker;
        std::int64_t expires_at = 0;
    };
    std::int64_t _now() const { return _back_end.clock.unix_seconds(); }
    void _clear_expired();
    const Known& _remember(const std::string& fingerprint, Known known);

    BackEnd& _back_end;
    Database& _database;
    std::unordered_map<std::string, Known> _known; ///< by the token's hash
    std::size_t _next_clearance = 1000; ///< expired sessions are removed from `_known` when it has reached this size
    Alarm _clearance{_back_end, [this] { _clear_expired(); }};
};
