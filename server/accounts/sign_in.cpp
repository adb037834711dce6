#include "server/accounts/sign_in.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"
#include "server/accounts/identity_tokens.h"
#include "server/accounts/secrets.h"

static Accounts& _accounts(const Call& call)
{
    return call.back_end.part<Accounts>();
}

static Reply _session_of(const Call& call, const std::string& user_id)
{
    return _accounts(call).open_session(user_id);
}

/// Signs in whomever the proof names; a new player if there is nobody yet and `creates`.
static Reply _sign_in_by(const Call& call, const Accounts::Proof& proof, bool creates)
{
    std::string user_id = _accounts(call).owner_of(proof);
    if (user_id.empty() && !creates)
        return refuse("not_found", 404);
    if (user_id.empty())
        user_id = _accounts(call).create(proof);
    return _session_of(call, user_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// By device

namespace {

struct DeviceWish {
    std::string device; ///< a text that this device alone knows
    void read(Given& given) { given.text("device", device, 16, 128); }
};

}

static Reply _sign_in_device(Call& call, const DeviceWish& wish)
{
    return _sign_in_by(call, {"device", secrets::print_of(wish.device)}, true);
}

// ---------------------------------------------------------------------------------------------------------------------
// By e-mail and password

namespace {

struct EmailWish {
    std::string email, password;
    bool create = false;
    void read(Given& given)
    {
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

/// Passwords must not be guessed: a few attempts at once for each account and address, then one a minute.
struct PasswordAttempts {
    Allowances allowances{Rate{1.0 / 60, 10}};
    int under_way = 0;
};

}

/// Each check takes memory and time: beyond some, nobody would get his answer in time.
static constexpr int MOST_CHECKS = 40;

static Task<Reply> _sign_in_email(Call& call, EmailWish wish)
{
    auto& attempts = call.back_end.part<PasswordAttempts>();
    Accounts& accounts = _accounts(call);
    const std::string known = accounts.owner_of(wish.proof());
    if (known.empty() && !wish.create)
        co_return refuse("not_found", 404);
    if (!attempts.allowances.take(wish.email + " " + call.address(), call.back_end.clock.milliseconds()))
        co_return refuse("rate_limited", 429);
    if (attempts.under_way >= MOST_CHECKS)
        co_return refuse("busy", 503);
    attempts.under_way++;
    std::string hash = accounts.password_of(wish.proof());
    const bool is_new = known.empty();
    if (is_new)
        hash = co_await call.aside([wish] { return secrets::hash_password(wish.password); });
    else if (!co_await call.aside([wish, hash] { return secrets::is_password(hash, wish.password); }))
        hash.clear();
    attempts.under_way--;
    if (hash.empty())
        co_return is_new ? refuse("busy", 503) : refuse("wrong_password", 401);

    Transaction change(call.database());
    std::string user_id = accounts.owner_of(wish.proof());
    if (user_id != known) // somebody was faster
        co_return refuse("already_in_use", 409);
    if (is_new)
        user_id = accounts.create(wish.proof(), hash);
    Reply session = _session_of(call, user_id);
    if (!change.keep())
        co_return refuse("server_error", 500);
    co_return session;
}

static Task<Reply> _link_email(Call& call, EmailWish wish)
{
    auto& attempts = call.back_end.part<PasswordAttempts>();
    if (attempts.under_way >= MOST_CHECKS)
        co_return refuse("busy", 503);
    attempts.under_way++;
    const std::string hash = co_await call.aside([wish] { return secrets::hash_password(wish.password); });
    attempts.under_way--;
    if (hash.empty())
        co_return refuse("busy", 503);
    Accounts& accounts = _accounts(call);
    Transaction change(call.database());
    const std::string owner = accounts.owner_of(wish.proof());
    if (!owner.empty() && owner != call.user_id())
        co_return refuse("already_in_use", 409);
    accounts.link(call.user_id(), wish.proof(), hash);
    if (!change.keep())
        co_return refuse("server_error", 500);
    co_return Reply();
}

// ---------------------------------------------------------------------------------------------------------------------
// By what a provider has signed

namespace {

struct ProviderWish {
    std::string provider, token;
    std::string player_id; ///< told apart from the token by "game_center"
    bool create = false;
    void read(Given& given)
    {
        given.choice("provider", provider, {"google", "apple", "facebook", "game_center"});
        given.text("token", token, 1, 8000);
        given.text("player_id", player_id, 0, 200);
        given.flag("create", create);
    }
};

}

/// Whom the token names; nobody when it proves nothing.
static std::optional<Accounts::Proof> _proof_of(const Call& call, const ProviderWish& wish)
{
    const auto claims = call.back_end.part<IdentityTokens>().check(wish.provider, wish.token, call.now() / 1000);
    if (!claims || (!wish.player_id.empty() && wish.player_id != claims->subject))
        return {};
    return Accounts::Proof{wish.provider, claims->subject};
}

static Reply _sign_in_provider(Call& call, const ProviderWish& wish)
{
    const auto proof = _proof_of(call, wish);
    return proof ? _sign_in_by(call, *proof, wish.create) : refuse("invalid_token", 401);
}

static Reply _link_provider(Call& call, const ProviderWish& wish)
{
    const auto proof = _proof_of(call, wish);
    if (!proof)
        return refuse("invalid_token", 401);
    const std::string owner = _accounts(call).owner_of(*proof);
    if (!owner.empty() && owner != call.user_id())
        return refuse("already_in_use", 409);
    _accounts(call).link(call.user_id(), *proof);
    return {};
}

static Reply _unlink_provider(Call& call, const ProviderWish& wish)
{
    const auto proof = _proof_of(call, wish);
    if (!proof || _accounts(call).owner_of(*proof) != call.user_id())
        return refuse("invalid_token", 401);
    return _accounts(call).unlink(call.user_id(), *proof) ? Reply() : refuse("last_way_to_sign_in", 400);
}

// ---------------------------------------------------------------------------------------------------------------------
// Staying signed in

namespace {

struct RenewWish {
    std::string refresh_token;
    void read(Given& given) { given.text("refresh_token", refresh_token, 1, 200); }
};

}

static Reply _renew_session(Call& call, const RenewWish& wish)
{
    auto session = _accounts(call).renew_session(wish.refresh_token);
    return session ? Reply(std::move(*session)) : refuse("invalid_token", 401);
}

static Reply _sign_out(Call& call)
{
    _accounts(call).close_session(call.asker().session);
    return {};
}

void add_sign_in_calls(BackEnd& back_end)
{
    back_end.start<PasswordAttempts>();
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
