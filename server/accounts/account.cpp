/*
 * Answers the calls with which players read, change and delete their own account and look up
 * others. The player concerned comes from the call's user id, never from the request, except in
 * the lookup of others, which takes a list of ids. Input is checked in the read() methods of the
 * request types, and the handlers leave storage of players to Accounts, apart from the location
 * and the list of proofs, which they reach by SQL.
 */
#include "server/accounts/account.h"
#include "engine/base/text.h"
#include "game/shared/identity/country_catalog.h"
#include "server/accounts/accounts.h"
#include "server/accounts/silences.h"
#include <unicode/uchar.h>
#include <unicode/unistr.h>

static Reply _read_account(Call& call)
{
    const auto player = call.back_end.part<Accounts>().find(call.user_id());
    if (!player)
        return refuse("not_found", 404);
    Json user = as_json(*player);
    // These keys are in the reply even when nothing is linked. They also act as a filter for the
    // loop below: a "device" proof finds no "device_id" key and is left out.
    for (const char* provider : {"google", "apple", "game_center", "facebook"})
        user[std::string(provider) + "_id"] = "";
    for (const auto& [provider, subject] : call.database().all<std::string, std::string>(
             "SELECT provider, subject FROM proofs WHERE user_id = $1", call.user_id()))
        if (user.contains(provider + "_id"))
            user[provider + "_id"] = subject;
    return {{"user", std::move(user)}};
}

/// Returns false if the name only consists of spaces, joiners, fillers and other invisible characters.
static bool _is_visible(const std::string& name)
{
    // The blank braille pattern counts as a graphic character in Unicode although it shows
    // nothing, so it has to be excluded by itself.
    constexpr UChar32 EMPTY_BRAILLE = 0x2800;
    const auto text = icu::UnicodeString::fromUTF8(name);
    // Moves by whole code points, as an emoji can take two UTF-16 units.
    for (int i = 0; i < text.length(); i = text.moveIndex32(i, 1))
        if (const UChar32 sign = text.char32At(i);
            u_isgraph(sign) && sign != EMPTY_BRAILLE && !u_hasBinaryProperty(sign, UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
            return true;
    return false;
}

namespace {

struct AccountChange {
    std::optional<std::string> display_name, location;
    void read(Given& given)
    {
        constexpr int LONGEST = 20;
        given.text("display_name", display_name, 1, 100);
        if (display_name) {
            // Trimming comes before the checks, so spaces around a name don't count towards the
            // 20. A name of nothing but spaces becomes empty and is refused as invisible.
            display_name = trimmed(*display_name);
            if (text_length(*display_name) > LONGEST || !_is_visible(*display_name))
                given.refuse("invalid_display_name");
        }
        given.text("location", location, 0, 100);
        // An empty location passes, which lets players remove their country.
        if (location && !location->empty() && !CountryCatalog::is_valid(*location))
            given.refuse("invalid_country");
    }
};

struct UserIds {
    std::vector<std::string> ids;
    void read(Given& given) { given.ids("ids", ids, 50); }
};

}

static Reply _update_account(Call& call, const AccountChange& change)
{
    auto& accounts = call.back_end.part<Accounts>();
    const auto player = accounts.find(call.user_id());
    // A name that stays the same skips the check for silence, so a muted player can still send it
    // along with a new location. If the change of name is refused, the location isn't stored
    // either.
    if (change.display_name && player && *change.display_name != player->display_name) {
        if (std::string silence = Silences::why(call.back_end, call.user_id()); !silence.empty())
            return refuse(std::move(silence), 403); // a muted player could use the name to say something to everybody
        accounts.rename(call.user_id(), *change.display_name);
    }
    if (change.location)
        call.database().run("UPDATE users SET location = $1 WHERE id = $2", *change.location, call.user_id());
    return {};
}

static Reply _delete_account(Call& call)
{
    call.back_end.part<Accounts>().remove(call.user_id());
    return {};
}

static Reply _read_users(Call& call, const UserIds& wish)
{
    Json users = Json::array();
    // Unknown ids are skipped, so the reply can be shorter than the request and has to be matched
    // by id, not by position.
    for (const std::string& id : wish.ids)
        if (const auto player = call.back_end.part<Accounts>().find(id))
            users.push_back(as_json(*player));
    return {{"users", std::move(users)}};
}

void add_account_calls(BackEnd& back_end)
{
    Calls& calls = back_end.calls;
    calls.add("read_account", _read_account);
    calls.add("update_account", _update_account, {.rate = {1.0 / 30, 20}});
    calls.add("delete_account", _delete_account);
    calls.add("read_users", _read_users);
}
