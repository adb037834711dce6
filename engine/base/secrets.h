#pragma once
#include <string>
#include <string_view>

/// What proves who somebody is. Nothing here is ever stored or logged as it was given.
namespace secrets {

/// 256 random bits as 43 letters, digits, "-" and "_".
std::string make();
/// 80 random bits as 20 hexadecimal digits: the id of something that is no secret.
std::string make_id();
/// Six letters and digits to be told to others, without those that look alike.
std::string make_code();
/// What is stored of a text made by `make`, or of another that nobody could guess.
std::string print_of(std::string_view secret);

/// What is shown of a text before the text itself, to prove later that both come from one hand: SHA-256 in base64, as
/// sign-in services want it.
std::string pkce_challenge_from_verifier(std::string_view verifier);

// Passwords can be guessed, so each attempt costs memory and some 50 ms: do it aside.
std::string hash_password(const std::string& password);
bool is_password(const std::string& hash, const std::string& password);

}
