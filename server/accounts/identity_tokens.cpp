/*
 * Checks who a player is from a token or a Game Center proof, and returns claims only if the
 * signature fits a key on record. The provider's JSON file gives the expected issuer, audience and
 * keys; it is cached with its time of change, next to keys that were fetched later. Both forms of
 * `check` end in a search for the named key, which reports an unknown name by a signal. Test
 * tokens go a separate way, with an Ed25519 pair made from a stored seed.
 */
#include "server/accounts/identity_tokens.h"
#include "engine/base/base64.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include <charconv>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <sodium.h>

static constexpr char TEST_KEY[] = "test.key";

static std::string _encoded(std::string_view bytes)
{
    return to_base64(bytes, Base64::IN_ADDRESSES);
}

// Token parts use the Base64 variant for addresses. The fields of a Game Center proof don't, so
// they call `from_base64` directly.
static std::string _decoded(std::string_view text)
{
    return from_base64(text, Base64::IN_ADDRESSES);
}

// ---------------------------------------------------------------------------------------------------------------------
// Signatures

template <class T> using Freed = std::unique_ptr<T, void (*)(T*)>;

/// Checks an "RS256" signature: RSA with SHA-256, and a public key that is given as two numbers.
static bool _is_signed_with(const Json& key, std::string_view text, std::string_view signature)
{
    // Reads a number from its big-endian bytes: "AQAB" gives 01 00 01, which is 65537.
    const auto number = [&](const char* name) {
        const std::string bytes = _decoded(text_in(key, name));
        return Freed<BIGNUM>(
            BN_bin2bn(reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()), nullptr), BN_free);
    };
    const auto modulus = number("n"), exponent = number("e");
    // The builder only keeps pointers to both numbers until OSSL_PARAM_BLD_to_param copies them,
    // so they must live until then.
    const Freed<OSSL_PARAM_BLD> builder(OSSL_PARAM_BLD_new(), OSSL_PARAM_BLD_free);
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_N, modulus.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_E, exponent.get());
    const Freed<OSSL_PARAM> parameters(OSSL_PARAM_BLD_to_param(builder.get()), OSSL_PARAM_free);
    const Freed<EVP_PKEY_CTX> maker(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr), EVP_PKEY_CTX_free);
    EVP_PKEY* raw_key = nullptr;
    if (!parameters || EVP_PKEY_fromdata_init(maker.get()) != 1
        || EVP_PKEY_fromdata(maker.get(), &raw_key, EVP_PKEY_PUBLIC_KEY, parameters.get()) != 1)
        return false;
    const Freed<EVP_PKEY> public_key(raw_key, EVP_PKEY_free);
    const Freed<EVP_MD_CTX> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // OpenSSL reports a wrong signature and an error by different values, so only 1 counts as
    // success. The padding stays at the default for RSA, PKCS #1 v1.5, which RS256 demands.
    return EVP_DigestVerifyInit(check.get(), nullptr, EVP_sha256(), nullptr, public_key.get()) == 1
        && EVP_DigestVerify(check.get(), reinterpret_cast<const unsigned char*>(signature.data()), signature.size(),
               reinterpret_cast<const unsigned char*>(text.data()), text.size())
        == 1;
}

namespace {

/// The key pair of the test issuer, made from the random bytes in its file.
struct TestKeys {
    unsigned char open[crypto_sign_PUBLICKEYBYTES];
    unsigned char hidden[crypto_sign_SECRETKEYBYTES];

    // libsodium reads crypto_sign_SEEDBYTES bytes from `seed` without being told its length, so it
    // must have that many. The same seed always gives the same pair.
    explicit TestKeys(const std::string& seed)
    {
        crypto_sign_seed_keypair(open, hidden, reinterpret_cast<const unsigned char*>(seed.data()));
    }
};

}

static bool _is_signed_for_tests(const std::string& seed, std::string_view text, std::string_view signature)
{
    // The order matters: an empty seed, meaning no test issuer, must stop this before TestKeys
    // reads it, and libsodium isn't told the length of the signature.
    return !seed.empty() && signature.size() == crypto_sign_BYTES
        && crypto_sign_verify_detached(reinterpret_cast<const unsigned char*>(signature.data()),
               reinterpret_cast<const unsigned char*>(text.data()), text.size(), TestKeys(seed).open)
        == 0;
}

// ---------------------------------------------------------------------------------------------------------------------

IdentityTokens::IdentityTokens(std::filesystem::path folder, bool trusts_test_issuer) : _folder(std::move(folder))
{
    if (!trusts_test_issuer)
        return;
    const Folder keys(_folder, Folder::PRIVATE);
    if (!_folder.empty())
        _test_key = keys.read(TEST_KEY).value_or("");
    // A stored seed of the right length is kept, so that test tokens outlive a restart. Without a
    // folder, the new one lasts only as long as this object.
    if (_test_key.size() == crypto_sign_SEEDBYTES)
        return;
    _test_key.resize(crypto_sign_SEEDBYTES);
    randombytes_buf(_test_key.data(), _test_key.size());
    if (!_folder.empty())
        keys.write(TEST_KEY, _test_key);
}

const Json& IdentityTokens::issuer(const std::string& provider)
{
    static const Json NOBODY = Json::object();
    if (_folder.empty())
        return NOBODY;
    const std::string file = provider + ".json";
    std::error_code error;
    const auto written_at = std::filesystem::last_write_time(_folder / file, error);
    if (error)
        return NOBODY;
    Issuer& cached = _issuers[provider];
    // Any difference counts, not just a later time, so that an older file put back is read too.
    if (cached.read_at != written_at) {
        cached.record = Folder(_folder).read_json(file).value_or(NOBODY);
        cached.read_at = written_at;
    }
    return cached.record;
}

void IdentityTokens::renew_keys(const std::string& provider, const std::string& address, const Json& keys)
{
    _issuers[provider].fetched = {{"address", address}, {"keys", keys}};
    Folder(_folder, Folder::PRIVATE).write_json(provider + ".keys.json", _issuers[provider].fetched);
}

/// Returns the keys that were fetched, or else those that the operator has written into the file.
const Json& IdentityTokens::_keys_of(const std::string& provider)
{
    const Json& trusted = issuer(provider);
    const std::string address = text_in(trusted, "keys_address");
    if (address.empty())
        return list_in(trusted, "keys");
    Json& fetched = _issuers[provider].fetched;
    // Null means that the stored keys haven't been looked for yet. An empty object then marks a
    // missing file, so that the disk is asked only once.
    if (fetched.is_null())
        fetched = Folder(_folder).read_json(provider + ".keys.json").value_or(Json::object());
    // Fetched keys count only if they came from the address now in the file. After a change of
    // address, the file's own `keys` serve until the next successful fetch.
    return list_in(text_in(fetched, "address") == address ? fetched : trusted, "keys");
}

std::optional<IdentityTokens::Claims> IdentityTokens::check(
    const std::string& provider, const std::string& token, std::int64_t now)
{
    const auto parts = split(token, ".");
    if (parts.size() != 3)
        return {};
    const auto header = parse_json(_decoded(parts[0])), claims = parse_json(_decoded(parts[1]));
    // A token ends at the second in `exp`: with 1000, it passes at 999 and is refused at 1000.
    if (!header || !claims || int_in(*claims, "exp") <= now || text_in(*claims, "sub").empty())
        return {};
    // The signature covers the first two parts as they were sent, still encoded: of "aa.bb.cc",
    // that is "aa.bb".
    const std::string_view text = std::string_view(token).substr(0, token.rfind('.'));
    const std::string signature = _decoded(parts[2]);
    const std::string author = text_in(*claims, "iss"), audience = text_in(*claims, "aud");
    const Claims found{text_in(*claims, "sub"), text_in(*claims, "email")};
    // A test token has the provider's name as its audience, so one made for "google" doesn't work
    // for "apple".
    if (text_in(*header, "alg") == "EdDSA")
        return author == "test" && audience == provider && _is_signed_for_tests(_test_key, text, signature)
            ? std::optional(found)
            : std::nullopt;
    const Json& trusted = issuer(provider);
    // Empty names must be refused here: if the provider has no file, `trusted` yields empty texts
    // too, and they would match.
    if (text_in(*header, "alg") != "RS256" || author.empty() || audience.empty())
        return {};
    if (author != text_in(trusted, "issuer") || audience != text_in(trusted, "audience"))
        return meant_for_others.emit(provider), std::nullopt;
    return _is_signed_by(provider, text_in(*header, "kid"), text, signature) ? std::optional(found) : std::nullopt;
}

bool IdentityTokens::_is_signed_by(
    const std::string& provider, std::string_view key, std::string_view text, std::string_view signature)
{
    // Several keys may share a name, so each match is tried. A wrong signature under a known name
    // doesn't emit the signal.
    bool is_known = false;
    for (const Json& candidate : _keys_of(provider))
        if (text_in(candidate, "kid") == key) {
            is_known = true;
            if (_is_signed_with(candidate, text, signature))
                return true;
        }
    if (!is_known)
        missed_key.emit(provider);
    return false;
}

/// In tests, `signature` is a token of the test issuer.
std::optional<IdentityTokens::Claims> IdentityTokens::check(const GameCenterProof& proof, std::int64_t now)
{
    constexpr char PROVIDER[] = "game_center";
    constexpr std::int64_t MOST_SECONDS_APART = 3600;
    // A real signature is Base64 text without dots, so it fails here as a token and is checked
    // below.
    if (const auto tested = check(PROVIDER, proof.signature, now))
        return tested->subject == proof.player_id ? tested : std::nullopt;
    std::int64_t moment = 0;
    const char* end = proof.timestamp.data() + proof.timestamp.size();
    const Json& trusted = issuer(PROVIDER);
    // Empty or overflowing digits leave `moment` at 0, in 1970, which the time limit refuses;
    // other characters stop the parser before `end`. An empty bundle id would match the empty
    // audience of a missing file.
    if (std::from_chars(proof.timestamp.data(), end, moment).ptr != end
        || std::abs(moment / 1000 - now) > MOST_SECONDS_APART || proof.player_id.empty() || proof.bundle_id.empty()
        || proof.bundle_id != text_in(trusted, "audience"))
        return {};
    std::string text = proof.player_id + proof.bundle_id;
    // Appends the time as eight bytes, highest first: 258 gives six zeros, then 1 and 2.
    for (int shift = 56; shift >= 0; shift -= 8)
        text += char((moment >> shift) & 0xFF);
    return _is_signed_by(PROVIDER, proof.public_key_url, text + from_base64(proof.salt), from_base64(proof.signature))
        ? std::optional(Claims{proof.player_id, ""})
        : std::nullopt;
}

// Needs a test issuer, as TestKeys reads a full seed from `_test_key`.
std::string IdentityTokens::sign_for_tests(
    const std::string& provider, const Claims& claims, std::int64_t expires_at) const
{
    const Json header = {{"alg", "EdDSA"}};
    const Json body = {
        {"iss", "test"}, {"aud", provider}, {"sub", claims.subject}, {"email", claims.email}, {"exp", expires_at}};
    const std::string text = _encoded(header.dump()) + "." + _encoded(body.dump());
    std::string signature(crypto_sign_BYTES, '\0');
    crypto_sign_detached(reinterpret_cast<unsigned char*>(signature.data()), nullptr,
        reinterpret_cast<const unsigned char*>(text.data()), text.size(), TestKeys(_test_key).hidden);
    return text + "." + _encoded(signature);
}
