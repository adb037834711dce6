#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include <filesystem>
#include <map>

/// Checks the signed texts by which a provider says who somebody is: "header.claims.signature", as JSON Web Tokens.
///
/// What is trusted stands in the folder `issuers`, one file for each provider, such as `google.json`:
///
///     {"issuer": "https://…", "audience": "the game's id there", "keys": [{"kid": …, "n": …, "e": …}]}
///
/// `keys` is the list that the provider publishes. It changes now and then: a back end fetches it anew from the
/// `keys_address` that stands there in its place, and a file that has changed is read anew. Facebook has another kind
/// of file; see facebook.h.
class IdentityTokens {
public:
    struct Claims {
        std::string subject;
        std::string email;
    };

    IdentityTokens(std::filesystem::path folder, bool trusts_test_issuer);

    /// Nothing when the token is forged, too old, or meant for somebody else. `now` is in Unix seconds.
    std::optional<Claims> check(const std::string& provider, const std::string& token, std::int64_t now);

    /// What Game Center gives instead of a token. Its `keys` are named by the address of the certificate that each
    /// stands in, its `audience` is the game's bundle.
    struct GameCenterProof {
        std::string bundle_id, player_id, public_key_url, salt, signature;
        std::string timestamp; ///< in Unix milliseconds
    };
    std::optional<Claims> check(const GameCenterProof& proof, std::int64_t now);

    /// What is trusted of that provider, as it stands in its file.
    const Json& issuer(const std::string& provider);

    /// A token names a key that this provider isn't known to have. Anybody can name one.
    Signal<std::string> missed_key;
    /// A token names another issuer or audience than this provider's file. Anybody can write one.
    Signal<std::string> meant_for_others;
    /// What was fetched from its `keys_address`. It holds until there is something newer, also after the next start.
    void renew_keys(const std::string& provider, const std::string& address, const Json& keys);

    /// Signs as the test issuer, which only a back end under development trusts. Its key stands in the same folder.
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
    std::string _test_key; ///< empty: no test issuer
};
