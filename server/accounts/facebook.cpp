/*
 * Sends a player's access token to the debug_token endpoint, signed with the game's id and secret,
 * and returns the user id from the answer.
 */
#include "server/accounts/facebook.h"
#include "engine/net/form.h"
#include "server/accounts/fetch.h"

std::string owner_at_facebook(const Json& game, const std::string& access_token)
{
    const std::string address = text_in(game, "address"), app_id = text_in(game, "app_id");
    if (address.empty() || app_id.empty())
        return "";
    const Json answer = fetch_json(address + "/debug_token?"
        + encode_form({{"input_token", access_token}, {"access_token", app_id + "|" + text_in(game, "app_secret")}}));
    const Json& token = dictionary_in(answer, "data");
    // A valid token isn't enough: one issued for another app is refused.
    return bool_in(token, "is_valid") && text_in(token, "app_id") == app_id ? text_in(token, "user_id") : "";
}
