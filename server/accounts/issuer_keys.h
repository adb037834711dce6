#pragma once
#include "server/accounts/identity_tokens.h"
#include "server/base/back_end.h"

/// Keeps the keys of those providers new whose file in `issuers` names a `keys_address`: each hour, and when a token is
/// signed with another one. While none can be fetched, the last ones hold.
class IssuerKeys {
public:
    explicit IssuerKeys(BackEnd& back_end);

private:
    void _look();
    void _fetch(const std::string& provider);
    void _take(const std::string& provider, const std::string& address, const Json& keys);
    void _miss(const std::string& provider);

    BackEnd& _back_end;
    IdentityTokens& _tokens;
    std::map<std::string, std::int64_t> _asked_at; ///< by provider, in milliseconds
    Allowances _warnings{Rate{1.0 / 86'400, 1}}; ///< one a day of each provider
    Alarm _next_look{_back_end, [this] { _look(); }};
};
