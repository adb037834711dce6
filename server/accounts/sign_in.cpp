#include "server/accounts/sign_in.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"
#include "server/accounts/facebook.h"
#include "server/accounts/identity_tokens.h"
#include "server/accounts/player_days.h"

static Accounts& _accounts(const Call& call)
{
    return call.back_end.part<Accounts>();
}

namespace {

/// The player's time zone.
struct Zone {
    int minutes = PlayerDays::UNKNOWN_ZONE;
    void read(Given& given) { given.number("zone", minutes, PlayerDays::UNKNOWN_ZONE, PlayerDays::MOST_EASTERN_ZONE); }
};

}

static Reply _session_of(const Call& call, const std::string& user_id, const Zone& zone)
{
    call.back_end.part<PlayerDays>().note_zone(user_id, zone.minutes);
    return _accounts(call).open_session(user_id);
}

namespace {

/// New players are limited more strictly than those who sign in again, as their accounts are stored for ever.
struct Newcomers {
    explicit Newcomers(const Rate& sign_ins) : of_addresses(Rate{sign_ins.a_second / 50, sign_ins.at_once}) { }
    Allowances of_addresses;
};

}

static bool _may_come(const Call& call)
{
    return call.back_end.part<Newcomers>().of_addresses.take(call.address(), call.back_end.clock.milliseconds());
}

/// Signs in the player to whom the proof belongs. If there is none and `creates` is true, creates a new player.
static Reply _sign_in_by(const Call& call, const Accounts::Proof& proof, bool creates, const Zone& zone)
{
    std::string user_id = _accounts(call).owner_of(proof);
    if (user_id.empty() && !creates)
        return refuse("not_found", 404);
    if (user_id.empty() && !_may_come(call))
        return refuse("rate_limited", 429);
    if (user_id.empty())
        user_id = _accounts(call).create(proof);
    return _session_of(call, user_id, zone);
}

// ---------------------------------------------------------------------------------------------------------------------
// By device

namespace {

struct DeviceWish {
    std::string device; ///< a secret that only this device knows
    Zone zone;
    void read(Given& given)
    {
        given.text("device", device, 16, 128);
        zone.read(given);
    }
};

}

static Reply _sign_in_device(Call& call, const DeviceWish& wish)
{
    return _sign_in_by(call, {"device", secrets::fingerprint(wish.device)}, true, wish.zone);
}

// ---------------------------------------------------------------------------------------------------------------------
// By e-mail and password

namespace {

struct EmailWish {
    std::string email, password;
    bool create = false;
    Zone zone;
    void read(Given& given)
    {
        zone.read(given);
        given.text("email", email, 3, 254);
        given.text("password", password, 8, 200);
        given.flag("create", create);
        email = lower(trimmed(email));
        const auto at = email.find('@');
        if (at == 0 || at == email.npos || at + 1 == email.size() || email.find(' ') != email.npos)
            given.refuse("invalid_email");
    }
    Accounts::Proof proof() const { return {"email", email}; }
};

/// Limits for checking passwords. Against guessing, each account and address has a few attempts at once, then one a
/// minute. As each check takes memory and time, only a limited number runs at once: otherwise nobody would get a reply
/// in time.
struct PasswordChecks {
    static constexpr int MOST = 40, MOST_OF_ONE = 2;
    Allowances attempts{Rate{1.0 / 60, 10}};
    int under_way = 0;
    std::unordered_map<std::string, int> of_one; ///< by address, or by player if the line hides the address
};
/// Counted apart from passwords, which shouldn't have to wait while Facebook takes its time.
struct FacebookChecks : PasswordChecks { };

/// Counts as one of the checks in progress for as long as it exists.
class PasswordCheck {
public:
    /// `account` is the account to which the password belongs.
    PasswordCheck(const Call& call, const std::string& account, PasswordChecks& checks)
        : _checks(checks),
          _who(call.address().empty() ? call.user_id() : call.address())
    {
        const auto of_caller = _checks.of_one.find(_who);
        if (_checks.under_way >= PasswordChecks::MOST
            || (of_caller != _checks.of_one.end() && of_caller->second >= PasswordChecks::MOST_OF_ONE))
            refusal = refuse("busy", 503);
        else if (!_checks.attempts.take(account + " " + call.address(), call.back_end.clock.milliseconds()))
            refusal = refuse("rate_limited", 429);
        if (!refusal.refusal.empty())
            return;
        _checks.under_way++;
        _checks.of_one[_who]++;
    }
    ~PasswordCheck()
    {
        if (!refusal.refusal.empty())
            return;
        _checks.under_way--;
        if (--_checks.of_one[_who] == 0)
            _checks.of_one.erase(_who);
    }
    PasswordCheck(const PasswordCheck&) = delete;

    Reply refusal;

private:
    PasswordChecks& _checks;
    const std::string _who;
};

}

namespace {

struct CheckedPassword {
    std::string hash; ///< a new one if none was known
    Reply refusal; ///< set if there is no hash
};

}

/// If `stored_hash` isn't empty, the password must match it. Otherwise returns a new hash.
static Task<CheckedPassword> _check_password(
    Call& call, std::string account, std::string password, std::string stored_hash)
{
    const PasswordCheck check(call, account, call.back_end.part<PasswordChecks>());
    if (!check.refusal.refusal.empty())
        co_return CheckedPassword{"", check.refusal};
    std::string hash = stored_hash;
    if (stored_hash.empty())
        hash = co_await call.in_background([password] { return secrets::hash_password(password); });
    else if (!co_await call.in_background(
                 [password, stored_hash] { return secrets::is_password(stored_hash, password); }))
        co_return CheckedPassword{"", refuse("wrong_password", 401)};
    co_return CheckedPassword{hash, hash.empty() ? refuse("busy", 503) : Reply()};
}

static Task<Reply> _sign_in_email(Call& call, EmailWish wish)
{
    Accounts& accounts = _accounts(call);
    const std::string owner = accounts.owner_of(wish.proof());
    if (owner.empty() && !wish.create)
        co_return refuse("not_found", 404);
    if (owner.empty() && !_may_come(call))
        co_return refuse("rate_limited", 429);
    const CheckedPassword checked =
        co_await _check_password(call, wish.email, wish.password, accounts.password_of(wish.proof()));
    if (checked.hash.empty())
        co_return checked.refusal;

    co_return call.back_end.calls.together([&] {
        std::string user_id = accounts.owner_of(wish.proof());
        if (user_id != owner) // somebody else has taken it meanwhile
            return refuse("already_in_use", 409);
        if (user_id.empty())
            user_id = accounts.create(wish.proof(), checked.hash);
        return _session_of(call, user_id, wish.zone);
    });
}

/// If the address is linked to this account already, perhaps because a reply got lost, the password must be the same.
static Task<Reply> _link_email(Call& call, EmailWish wish)
{
    Accounts& accounts = _accounts(call);
    const auto is_taken = [&] {
        const std::string owner = accounts.owner_of(wish.proof());
        return !owner.empty() && owner != call.user_id();
    };
    if (is_taken())
        co_return refuse("already_in_use", 409);
    const CheckedPassword checked =
        co_await _check_password(call, call.user_id(), wish.password, accounts.password_of(wish.proof()));
    if (checked.hash.empty())
        co_return checked.refusal;
    co_return call.back_end.calls.together([&] {
        if (is_taken())
            return refuse("already_in_use", 409);
        accounts.link(call.user_id(), wish.proof(), checked.hash);
        return Reply();
    });
}

// ---------------------------------------------------------------------------------------------------------------------
// By a provider's signature

namespace {

struct ProviderWish {
    std::string provider, token;
    IdentityTokens::GameCenterProof game_center; ///< instead of the token
    bool create = false;
    Zone zone;
    void read(Given& given)
    {
        zone.read(given);
        given.choice("provider", provider, {"google", "apple", "facebook", "game_center"});
        given.flag("create", create);
        if (provider != "game_center")
            return given.text("token", token, 1, 8000);
        given.text("bundle_id", game_center.bundle_id, 1, 200);
        given.text("player_id", game_center.player_id, 1, 200);
        given.text("public_key_url", game_center.public_key_url, 1, 500);
        given.text("salt", game_center.salt, 1, 200);
        given.text("signature", game_center.signature, 1, 8000);
        given.text("timestamp", game_center.timestamp, 1, 20);
    }
};

}

namespace {

struct CheckedToken {
    Accounts::Proof proof; ///< the player's id at the provider
    Reply refusal; ///< set if the token is invalid
};

}

static Task<CheckedToken> _check_token(Call& call, ProviderWish wish)
{
    auto& tokens = call.back_end.part<IdentityTokens>();
    const std::int64_t now = call.now() / 1000;
    const auto claims = wish.provider == "game_center" ? tokens.check(wish.game_center, now)
                                                       : tokens.check(wish.provider, wish.token, now);
    std::string subject = claims ? claims->subject : "";
    if (!claims && wish.provider == "facebook") {
        const PasswordCheck check(call, secrets::fingerprint(wish.token), call.back_end.part<FacebookChecks>());
        if (!check.refusal.refusal.empty())
            co_return CheckedToken{{}, check.refusal};
        subject = co_await call.in_background(
            [game = tokens.issuer("facebook"), token = wish.token] { return owner_at_facebook(game, token); },
            Background::REMOTE);
    }
    co_return CheckedToken{{wish.provider, subject}, subject.empty() ? refuse("invalid_token", 401) : Reply()};
}

static Task<Reply> _sign_in_provider(Call& call, ProviderWish wish)
{
    const CheckedToken checked = co_await _check_token(call, wish);
    if (!checked.refusal.refusal.empty())
        co_return checked.refusal;
    co_return call.back_end.calls.together([&] { return _sign_in_by(call, checked.proof, wish.create, wish.zone); });
}

static Task<Reply> _link_provider(Call& call, ProviderWish wish)
{
    const CheckedToken checked = co_await _check_token(call, wish);
    if (!checked.refusal.refusal.empty())
        co_return checked.refusal;
    const std::string owner = _accounts(call).owner_of(checked.proof);
    if (!owner.empty() && owner != call.user_id())
        co_return refuse("already_in_use", 409);
    co_return call.back_end.calls.together([&] {
        _accounts(call).link(call.user_id(), checked.proof);
        return Reply();
    });
}

static Task<Reply> _unlink_provider(Call& call, ProviderWish wish)
{
    const CheckedToken checked = co_await _check_token(call, wish);
    if (!checked.refusal.refusal.empty())
        co_return checked.refusal;
    if (_accounts(call).owner_of(checked.proof) != call.user_id())
        co_return refuse("invalid_token", 401);
    co_return call.back_end.calls.together([&] {
        return _accounts(call).unlink(call.user_id(), checked.proof) ? Reply() : refuse("last_way_to_sign_in", 400);
    });
}

// ---------------------------------------------------------------------------------------------------------------------
// Staying signed in

namespace {

struct RenewWish {
    std::string refresh_token;
    std::string device; ///< set if the game on this device has stored the refresh token, and found it when it started
    Zone zone;
    void read(Given& given)
    {
        zone.read(given);
        given.text("refresh_token", refresh_token, 1, 200);
        given.text("device", device, 0, 128);
    }
};

}

static Reply _renew_session(Call& call, const RenewWish& wish)
{
    auto session = _accounts(call).renew_session(wish.refresh_token);
    if (!session)
        return refuse("invalid_token", 401);
    const std::string user_id = text_in(*session, "user_id");
    // Games only store the tokens of accounts. If this one is a guest's, the account was lost with the data that a
    // backup didn't contain. The refusal tells the player, and the device can still sign in as that guest.
    if (!wish.device.empty() && _accounts(call).is_guest(user_id))
        return refuse("invalid_token", 401);
    _accounts(call).unlink_device(user_id, wish.device);
    call.back_end.part<PlayerDays>().note_zone(user_id, wish.zone.minutes);
    return std::move(*session);
}

namespace {

struct SignOutWish {
    std::string device;
    void read(Given& given) { given.text("device", device, 0, 128); }
};

}

static Reply _sign_out(Call& call, const SignOutWish& wish)
{
    _accounts(call).close_session(call.asker().session);
    _accounts(call).unlink_device(call.user_id(), wish.device);
    return {};
}

void add_sign_in_calls(BackEnd& back_end)
{
    back_end.start<Newcomers>(back_end.settings.sign_ins);
    back_end.start<PasswordChecks>();
    back_end.start<FacebookChecks>();
    Calls& calls = back_end.calls;
    constexpr CallRules::Who ANYONE = CallRules::ANYONE;
    calls.add("sign_in_device", _sign_in_device, {.who = ANYONE});
    calls.add("sign_in_email", _sign_in_email, {.who = ANYONE});
    calls.add("sign_in_provider", _sign_in_provider, {.who = ANYONE});
    calls.add("renew_session", _renew_session, {.who = ANYONE});
    calls.add("sign_out", _sign_out);
    calls.add("link_email", _link_email);
    calls.add("link_provider", _link_provider);
    calls.add("unlink_provider", _unlink_provider);
}
