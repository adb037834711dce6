#pragma once
#include <string>
#include <string_view>

/// Passwords, tokens and codes. None of them is ever stored or logged as plain text.
namespace secrets {

/// Returns a new token: 256 random bits as 43 letters, digits, "-" and "_".
std::string make();
/// Returns a new id for something that isn't secret: 80 random bits as 20 hexadecimal digits.
std::string make_id();
/// Returns six random letters and digits for people to pass on, without characters that look alike.
std::string make_code();
/// Returns the hash that is stored instead of a token made by `make`, or of another text that can't be guessed.
std::string fingerprint(std::string_view secret);

/// Returns the PKCE challenge: the verifier's SHA-256 in Base64, as sign-in services expect it. It is sent first; the
/// verifier that follows later proves that both requests come from the same sender.
std::string pkce_challenge_from_verifier(std::string_view verifier);

// Passwords can be guessed, so each attempt is made to cost memory and some 50 ms. Call these from a worker thread.
std::string hash_password(const std::string& password);
bool is_password(const std::string& hash, const std::string& password);

}
