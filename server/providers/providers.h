#pragma once
#include "server/accounts/identity_tokens.h"
#include "server/base/back_end.h"
#include "server/base/pages.h"

/// Simulates Google, Apple and Facebook for the game: their pages, codes, tokens and refusals. Players can take any
/// name. Only a back end in development mode has these pages, and trusts what they sign.
class Providers final : public Pages {
public:
    explicit Providers(BackEnd& back_end);

    /// Returns the `providers.cfg` with which the game signs in here. `address` is where browsers reach this back end.
    std::string settings(const std::string& address) const;

    Page answer(const PageRequest& request) override;

private:
    using Fields = std::map<std::string, std::string>;
    /// The player has agreed. The game's code for this can be used once, within a minute.
    struct Grant {
        std::string provider, name, challenge, redirect_uri;
        std::int64_t ends_at = 0; ///< Unix seconds
    };
    /// A device whose player signs in elsewhere, by entering `user_code` on a page.
    struct Device {
        enum State { WAITING, GRANTED, REFUSED } state = WAITING;
        std::string user_code, name;
        std::int64_t ends_at = 0, asked_at = 0; ///< Unix seconds
    };

    std::int64_t _now() const { return _back_end.clock.unix_seconds(); }
    std::string _secret(const std::string& provider) const;
    std::string _token(const std::string& provider, const std::string& name) const;

    Page _authorize(
        const std::string& provider, const PageRequest& request, const Fields& parameters, const Fields& form);
    Page _exchange(const std::string& provider, const Fields& form);
    Page _begin_device(const Fields& form);
    Page _ask_device(const Fields& form);
    Page _tell_owner(const Fields& parameters);
    Page _enter_device_code(const PageRequest& request, const Fields& parameters, const Fields& form);

    BackEnd& _back_end;
    IdentityTokens& _tokens;
    std::map<std::string, Grant> _grants; ///< by code
    std::map<std::string, Device> _devices; ///< by the code that the game keeps
};
