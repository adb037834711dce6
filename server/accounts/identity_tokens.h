#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include <filesystem>
#include <map>

/// Checks the signed tokens by which a provider says who a player is: "header.claims.signature", as JSON Web Tokens.
///
/// The folder `issuers` contains a file for each trusted provider, such as `google.json`:
///
///     {"issuer": "https://…", "audience": "the game's id there", "keys": [{"kid": …, "n": …, "e": …}]}
///
/// `keys` is the list that the provider publishes. As it changes now and then, the file may have a `keys_address`
/// instead, from which the back end fetches the current list. Files that have changed are read again. The file for
/// Facebook looks different; see facebook.h.
class IdentityTokens {
public:
    struct Claims {
        std::string subject;
        std::string email;
    };

    IdentityTokens(std::filesystem::path folder, bool trusts_test_issuer);

    /// Returns nothing if the token is forged, expired or meant for another game. `now` is in Unix seconds.
    std::optional<Claims> check(const std::string& provider, const std::string& token, std::int64_t now);

    /// The signature that Game Center sends instead of a token. In its file, `keys` are named by the address of their
    /// certificate, and `audience` is the game's bundle id.
    struct GameCenterProof {
        std::string bundle_id, player_id, public_key_url, salt, signature;
        std::string timestamp; ///< in Unix milliseconds
    };
    std::optional<Claims> check(const GameCenterProof& proof, std::int64_t now);

    /// Returns the provider's file.
    const Json& issuer(const std::string& provider);

    /// Emitted if a token names a key that isn't known for this provider. Anybody can send such a token.
    Signal<std::string> missed_key;
    /// Emitted if a token names another issuer or audience than the provider's file. Anybody can send such a token.
    Signal<std::string> meant_for_others;
    /// Stores the keys that were fetched from the `keys_address`. They are used until there are newer ones, even after
    /// a restart.
    void renew_keys(const std::string& provider, const std::string& address, const Json& keys);

    /// Signs a token as the test issuer, which only a back end in development mode trusts. Its key is in the same
    /// folder.
    std::string sign_for_tests(const std::string& provider, const Claims& claims, std::int64_t expires_at) const;

private:
    struct Issuer {
        std::filesystem::file_time_type read_at;
        Json record;
        Json fetched; ///< {"address": …, "keys": […]}
    };
    const Json& _keys_of(const std::string& provider);
    bool _is_signed_by(
        const std::string& provider, std::string_view key, std::string_view text, std::string_view signature);

    std::filesystem::path _folder;
    std::map<std::string, Issuer> _issuers;
    std::string _test_key; ///< empty if there is no test issuer
};
