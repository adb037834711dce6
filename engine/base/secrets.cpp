/*
 * Makes random tokens, ids and codes, and hashes secrets, with libsodium doing the cryptography.
 * Tokens get a fast hash without salt, passwords a slow one with a random salt.
 */
#include "engine/base/secrets.h"
#include "engine/base/base64.h"
#include <sodium.h>

/// Selects the code for this processor. Runs before there are other threads.
[[maybe_unused]] static const int IS_READY = sodium_init();

std::string secrets::make()
{
    std::string bytes(32, '\0');
    randombytes_buf(bytes.data(), bytes.size());
    return to_base64(bytes, Base64::IN_ADDRESSES);
}

std::string secrets::make_id()
{
    // The upper bound is exclusive, so the last part fits into four digits.
    return fmt::format("{:08x}{:08x}{:04x}", randombytes_random(), randombytes_random(), randombytes_uniform(0x10000));
}

std::string secrets::make_code()
{
    // I, L, O, 0 and 1 are left out. The 31 signs allow 31^6, about 887 million codes.
    constexpr std::string_view SIGNS = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";
    std::string code;
    while (code.size() < 6)
        code += SIGNS[randombytes_uniform(std::uint32_t(SIGNS.size()))];
    return code;
}

std::string secrets::fingerprint(std::string_view secret)
{
    std::string hash(crypto_generichash_BYTES, '\0');
    // Without a key or salt, the same secret gives the same fingerprint, so a stored one can be
    // found by it.
    crypto_generichash(reinterpret_cast<unsigned char*>(hash.data()), hash.size(),
        reinterpret_cast<const unsigned char*>(secret.data()), secret.size(), nullptr, 0);
    return to_base64(hash, Base64::IN_ADDRESSES);
}

std::string secrets::pkce_challenge_from_verifier(std::string_view verifier)
{
    std::string hash(crypto_hash_sha256_BYTES, '\0');
    crypto_hash_sha256(reinterpret_cast<unsigned char*>(hash.data()),
        reinterpret_cast<const unsigned char*>(verifier.data()), verifier.size());
    return to_base64(hash, Base64::IN_ADDRESSES);
}

std::string secrets::hash_password(const std::string& password)
{
    std::string hash(crypto_pwhash_STRBYTES, '\0');
    const bool is_done = crypto_pwhash_str(hash.data(), password.data(), password.size(),
                             crypto_pwhash_OPSLIMIT_INTERACTIVE, crypto_pwhash_MEMLIMIT_INTERACTIVE)
        == 0;
    // `c_str` cuts off the zeros that fill the buffer. Callers must check for an empty result
    // before storing it.
    return is_done ? hash.c_str() : ""; // too little memory
}

bool secrets::is_password(const std::string& hash, const std::string& password)
{
    // The stored text contains the salt and cost settings. Hashing the password again and
    // comparing the texts would fail, as each hash gets a new salt.
    return crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}
