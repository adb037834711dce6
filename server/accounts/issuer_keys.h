#pragma once
#include "server/accounts/identity_tokens.h"
#include "server/base/back_end.h"

/// Fetches the keys of providers whose file in `issuers` has a `keys_address`: each hour, and when a token is signed
/// with an unknown key. If that fails, the last keys stay in use.
class IssuerKeys {
public:
    explicit IssuerKeys(BackEnd& back_end);

private:
    void _fetch_all();
    void _fetch(const std::string& provider);
    void _take(const std::string& provider, const std::string& address, const Json& keys);
    void _note_missing_key(const std::string& provider);

    BackEnd& _back_end;
    IdentityTokens& _tokens;
    std::map<std::string, std::int64_t> _asked_at; ///< when they were last fetched, by provider, in milliseconds
    Allowances _warnings{Rate{1.0 / 86'400, 1}}; ///< one a day for each provider
    Alarm _next_fetch{_back_end, [this] { _fetch_all(); }};
};
