/*
 * Starts the parts for friends, privacy, presence and blocks, and registers the calls by which
 * clients reach them. Where a call takes input, a small struct reads it, and a static handler then
 * checks the wish and passes it to a part. Friends doesn't check permissions itself, so the
 * handlers here have to do it before they change anything. Replies are built from what the parts
 * return.
 */
#include "server/friends/open.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"
#include "server/friends/blocks.h"
#include "server/friends/presence.h"
#include "server/friends/privacy.h"
#include "server/live/live_figures.h"

namespace {

struct ListWish {
    int limit = 100;
    void read(Given& given) { given.number("limit", limit, 1, 1000); }
};

struct PlayerIds {
    std::vector<std::string> ids;
    void read(Given& given) { given.ids("ids", ids, 100); }
};

/// All friends of a player.
struct FriendIds {
    std::vector<std::string> ids;
    void read(Given& given) { given.ids("ids", ids, 1000); }
};

struct Query {
    std::string query;
    void read(Given& given) { given.text("query", query, 0, 64); }
};

// Holds the new answers by question. The keys are views of names that live as long as the program,
// so they don't dangle.
struct PrivacyChange {
    std::map<std::string_view, std::string> answers;
    void read(Given& given)
    {
        // A question that the client leaves out gets no entry and so keeps its stored answer. The
        // searchable setting is skipped here because it comes as a flag.
        for (const auto& question : Privacy::questions())
            if (std::optional<std::string> answer; question.name != SEARCHABLE) {
                given.text(question.name.data(), answer, 0, 64);
                if (answer)
                    answers[question.name] = *answer;
            }
        std::optional<bool> is_searchable;
        given.flag(SEARCHABLE, is_searchable);
        // Translated into the answers that Privacy knows, so that set can check and store it like
        // the others.
        if (is_searchable)
            answers[SEARCHABLE] = *is_searchable ? "EVERYONE" : "NOBODY";
    }
    /// Clients send and receive true or false for this setting.
    static constexpr char SEARCHABLE[] = "searchable";
};

}

static Friends& _friends(const Call& call)
{
    return call.back_end.part<Friends>();
}

static Privacy& _privacy(const Call& call)
{
    return call.back_end.part<Privacy>();
}

// ---------------------------------------------------------------------------------------------------------------------
// Friends

static Reply _list(Call& call, const ListWish& wish)
{
    return {{"friends", _friends(call).list(call.user_id(), wish.limit)}};
}

/// A player who has sent a request can always be accepted.
static bool _may_add(const Call& call, const std::string& id)
{
    // Friends and players already asked pass too, and Friends::add then leaves them as they are.
    // Without a relation, the lines below decide; there, allows also refuses if the other player
    // has blocked this one.
    if (_friends(call).relation(call.user_id(), id) != Friends::NOBODY)
        return !_friends(call).is_blocked(call.user_id(), id);
    return id != call.user_id() && !call.back_end.part<Accounts>().is_guest(id)
        && _privacy(call).allows(id, "friendRequests", call.user_id());
}

static Reply _add(Call& call, const PlayerIds& wish)
{
    int strangers = 0;
    // All ids are checked before the first is added, so a refusal leaves nothing half done.
    for (const std::string& id : wish.ids) {
        if (!_may_add(call, id))
            return refuse("not_allowed", 403);
        // Only new requests count. For a friend, a player who asks and a stranger, this comes to
        // 1.
        strangers += _friends(call).relation(call.user_id(), id) == Friends::NOBODY;
    }
    // The allowance never holds more than MOST_REQUESTS, so waiting wouldn't help a larger wish;
    // it gets a different error from one that is merely too early.
    if (strangers > Friends::MOST_REQUESTS)
        return refuse("invalid_ids");
    // Taken after the other checks, so that a refused wish costs the player nothing.
    if (!_friends(call).requests.take(call.user_id(), call.back_end.clock.milliseconds(), strangers))
        return refuse("rate_limited", 429);
    for (const std::string& id : wish.ids)
        _friends(call).add(call.user_id(), id, call.asker().session);
    return {};
}

static Reply _delete(Call& call, const PlayerIds& wish)
{
    for (const std::string& id : wish.ids)
        _friends(call).remove(call.user_id(), id, call.asker().session);
    return {};
}

static Reply _block(Call& call, const PlayerIds& wish)
{
    // Each id is blocked as soon as it has been checked, so those before a refused one stay
    // blocked.
    for (const std::string& id : wish.ids) {
        if (id == call.user_id() || !call.back_end.part<Accounts>().find(id))
            return refuse("not_found", 404);
        _friends(call).block(call.user_id(), id, call.asker().session);
    }
    return {};
}

static Reply _search(Call& call, const Query& wish)
{
    // More players are looked at than returned, since some of them drop out below.
    constexpr int MOST_FOUND = 20, MOST_LOOKED_AT = 100, SHORTEST = 2;
    const std::string query = trimmed(wish.query);
    Json results = Json::array();
    // Counted after trimming: a query of one letter between spaces has length 1 and gets an empty
    // list without a search.
    if (text_length(query) >= SHORTEST)
        for (const KnownPlayer& player : call.back_end.part<Accounts>().search(query, MOST_LOOKED_AT)) {
            // The cheap tests come first, so that no privacy answers are looked up once the list
            // is full. allows also hides players if either has blocked the other.
            if (player.id == call.user_id() || int(results.size()) >= MOST_FOUND
                || !_privacy(call).allows(player.id, "searchable", call.user_id()))
                continue;
            results.push_back({{"id", player.id}, {"username", player.username}, {"displayName", player.display_name},
                {"avatarUrl", player.avatar_url}, {"country", player.location},
                {"acceptsFriendRequests", _privacy(call).answer(player.id, "friendRequests") != "NOBODY"}});
        }
    return {{"results", std::move(results)}};
}

// ---------------------------------------------------------------------------------------------------------------------
// Privacy settings

static Json _settings(const Call& call)
{
    Json settings = Json::object();
    for (const auto& question : Privacy::questions())
        settings[std::string(question.name)] = _privacy(call).answer(call.user_id(), question.name);
    // Must follow the loop, which has stored the answer as text: EVERYONE becomes true and NOBODY
    // false.
    settings[PrivacyChange::SEARCHABLE] = settings[PrivacyChange::SEARCHABLE] != "NOBODY";
    return settings;
}

static Reply _get_privacy(Call& call)
{
    return {{"settings", _settings(call)}};
}

static Reply _set_privacy(Call& call, const PrivacyChange& change)
{
    // The map is sorted by name, so a change of gameInvites and stats reports stats. If an answer
    // is refused, those before it are already stored. Without any change, the field stays empty.
    std::string_view last;
    for (const auto& [question, answer] : change.answers) {
        if (!_privacy(call).set(call.user_id(), question, answer))
            return refuse("invalid_value", 400, {{"field", std::string(question)}});
        last = question;
    }
    // Has to run after the answers are stored, because announces_victories_of reads the new one
    // for stats.
    if (!call.back_end.part<Presence>().announces_victories_of(call.user_id()))
        call.back_end.part<LiveFigures>().forget_winner(call.user_id());
    return {{"field", std::string(last)}, {"settings", _settings(call)}};
}

// ---------------------------------------------------------------------------------------------------------------------
// Presence

static Presence& _presence(const Call& call)
{
    return call.back_end.part<Presence>();
}

static Reply _follow(Call& call, const FriendIds& wish)
{
    // The line is dereferenced unchecked, which is why follow_users and unfollow_users are
    // registered with needs_line.
    return {{"online", _presence(call).follow(*call.line(), wish.ids)}};
}

static Reply _unfollow(Call& call, const FriendIds& wish)
{
    _presence(call).unfollow(*call.line(), wish.ids);
    return {};
}

static Reply _heartbeat(Call& call)
{
    _presence(call).note_activity(call.user_id());
    return {};
}

static Reply _friends_presence(Call& call)
{
    return {{"results", _presence(call).friends_of(call.user_id())}, {"serverTime", call.now() / 1000}};
}

void open_friends(BackEnd& back_end)
{
    // Friends comes first because the constructors of Presence and Blocks already ask for it.
    back_end.provide<BlockList>(back_end.start<Friends>(back_end));
    back_end.start<Privacy>(back_end);
    back_end.provide<SpectatorRules>(back_end.start<Presence>(back_end));
    back_end.provide<MatchExtra>(back_end.start<Blocks>(back_end));

    Calls& calls = back_end.calls;
    const CallRules rules{.who = CallRules::ACCOUNTS};
    calls.add("list_friends", _list, rules);
    calls.add("add_friends", _add, rules);
    calls.add("delete_friends", _delete, rules);
    calls.add("block_friends", _block, rules);
    // Searching has a rate of its own, as one call may look up privacy answers for many players.
    calls.add("rpc_search_players", _search, {.who = CallRules::ACCOUNTS, .rate = {0.5, 10}});
    calls.add("rpc_get_privacy_settings", _get_privacy, rules);
    calls.add("rpc_set_privacy_settings", _set_privacy, rules);
    calls.add("follow_users", _follow, {.needs_line = true});
    calls.add("unfollow_users", _unfollow, {.needs_line = true});
    calls.add("rpc_presence_heartbeat", _heartbeat);
    calls.add("rpc_get_friends_presence", _friends_presence, rules);
}
