#pragma once
#include "server/base/call.h"

/// What players may see of one another.
struct KnownPlayer {
    std::string id, username, display_name, avatar_url, location;
    /// What he goes by in a text. Guests never chose a name: they are called as during a match.
    std::string name() const;
};
Json as_json(const KnownPlayer& player);
/// What whoever has that id goes by; "" for nobody.
std::string player_name(const BackEnd& back_end, const std::string& user_id);

/// Who there is, how each may prove who he is, and who is signed in.
class Accounts final : public Authenticator {
public:
    explicit Accounts(BackEnd& back_end);

    // Players
    std::optional<KnownPlayer> find(const std::string& user_id) const;
    /// Those with a lasting account whose name begins like that, whatever its case and accents, or whose user name it
    /// is.
    std::vector<KnownPlayer> search(const std::string& beginning, int most) const;
    void rename(const std::string& user_id, const std::string& display_name);
    /// The player is about to go, and all that belongs to him is still there.
    Signal<std::string> leaves;
    /// He is gone, and all that belonged to him.
    Signal<std::string> deleted;
    void remove(const std::string& user_id);

    /// One way to prove who somebody is: "device", "email", "google"…, and whom the proof names there.
    struct Proof {
        std::string provider;
        std::string subject;
    };
    /// Whose proof that is; "" when nobody's.
    std::string owner_of(const Proof& proof) const;
    std::string password_of(const Proof& proof) const;
    /// A new player, known by that proof.
    std::string create(const Proof& proof, const std::string& password = "");
    /// Also makes a lasting account of a guest. His device goes on opening it until `unlink_device`.
    void link(const std::string& user_id, const Proof& proof, const std::string& password = "");
    /// The game on that device knows another way in: the device alone opens the account no more. A guest's still does.
    void unlink_device(const std::string& user_id, const std::string& device);
    /// False when it is the last one.
    bool unlink(const std::string& user_id, const Proof& proof);

    // Sessions. Their tokens are stored as prints alone.
    static constexpr std::int64_t TOKEN_LIFE = 24 * 3600, REFRESH_LIFE = 90 * 24 * 3600; ///< seconds
    static constexpr int MOST_SESSIONS = 10; ///< of one player; the oldest goes
    /// What a client is told when he signs in.
    Json open_session(const std::string& user_id);
    /// Nothing when the token is none, or cleared away by now. It stays good, so that an answer that gets lost costs
    /// nobody his account.
    std::optional<Json> renew_session(const std::string& refresh_token);
    void close_session(const std::string& session);
    const Asker* identify(std::string_view token) override;
    bool is_guest(const std::string& user_id) override;

private:
    struct Known {
        Asker asker;
        std::int64_t expires_at = 0;
    };
    std::int64_t _now() const { return _back_end.clock.unix_seconds(); }
    void _clear_expired();
    const Known& _remember(const std::string& print, Known known);

    BackEnd& _back_end;
    Database& _database;
    std::unordered_map<std::string, Known> _known; ///< by the token's print
    std::size_t _next_clearance = 1000; ///< of those, by their number
    std::int64_t _looked_at = 0; ///< when `_clear_expired` was due last
    Alarm _clearance{_back_end, [this] { _clear_expired(); }};
};
