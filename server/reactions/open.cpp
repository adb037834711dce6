/*
 * Keeps the deck of reactions that a player has chosen as JSON text, one row for each user, and
 * answers the calls that read and replace it. Opening lays out the table, starts the service that
 * passes on reactions in matches and registers both calls.
 */
#include "server/reactions/open.h"
#include "server/base/call.h"
#include "server/reactions/reactions.h"

namespace {

struct DeckWish {
    static constexpr std::size_t SIZE = 8;
    std::vector<std::string> deck;
    void read(Given& given)
    {
        given.texts("deck", deck, SIZE, 64);
        // The set drops duplicates, so eight ids with one repeated leave seven and are refused. A
        // shorter deck can't reach eight either.
        if (std::set<std::string>(deck.begin(), deck.end()).size() != SIZE)
            given.refuse("invalid_deck");
    }
};

}

static Reply _get_deck(Call& call)
{
    Json answer{{"ok", true}};
    // Without a stored deck the call still succeeds, but its answer has no `deck`.
    if (const auto deck =
            call.database().first<std::string>("SELECT deck FROM reaction_decks WHERE user_id = $1", call.user_id()))
        answer["deck"] = *parse_json(*deck);
    return answer;
}

static Reply _set_deck(Call& call, const DeckWish& wish)
{
    call.database().run("INSERT INTO reaction_decks (user_id, deck) VALUES ($1, $2) "
                        "ON CONFLICT (user_id) DO UPDATE SET deck = excluded.deck",
        call.user_id(), Json(wish.deck).dump());
    return {{"ok", true}};
}

void open_reactions(BackEnd& back_end)
{
    back_end.database.lay_out("reactions", {R"(
        CREATE TABLE reaction_decks (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            deck TEXT NOT NULL);)"});
    back_end.provide<MatchExtra>(back_end.start<Reactions>(back_end));
    back_end.calls.add("reactions_deck_get", _get_deck);
    back_end.calls.add("reactions_deck_set", _set_deck);
}
