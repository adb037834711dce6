/*
 * Stores what players wear, one item per place, and shows it in lobbies and matches. When a match
 * begins, begins() copies the looks of its players into `_tables`; describe_start() and changes
 * during the match use that copy, and ended() drops it. A change during a match goes through
 * take() and _change(), which also store it by wear(), so it outlasts the match.
 */
#include "server/looks/worn_looks.h"
#include "game/shared/goods/worn.h"

WornLooks::WornLooks(BackEnd& back_end) : _back_end(back_end)
{
    // The second step builds on the first: it moves each skin to the place 'skin' of the new
    // table, leaves out empty ones, and then drops the old table.
    back_end.database.lay_out("looks",
        {R"(
        CREATE TABLE worn_skins (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            skin TEXT NOT NULL);)",
            R"(
        CREATE TABLE worn_looks (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            place TEXT NOT NULL,
            item TEXT NOT NULL,
            PRIMARY KEY (user_id, place));
        INSERT INTO worn_looks (user_id, place, item) SELECT user_id, 'skin', skin FROM worn_skins WHERE skin != '';
        DROP TABLE worn_skins;)"});
}

Json WornLooks::worn_by(const std::string& user_id)
{
    // Starts as an object, so that a player without looks gets {} and not null. A place that was
    // cleared remains, with an empty item.
    Json worn = Json::object();
    for (auto& [place, item] : _back_end.database.all<std::string, std::string>(
             "SELECT place, item FROM worn_looks WHERE user_id = $1", user_id))
        worn[place] = std::move(item);
    return worn;
}

std::string WornLooks::wear(const std::string& user_id, const std::string& place, const std::string& item)
{
    // An item names its own place, which must be the one asked for. An empty item names none, so
    // the place itself is checked.
    if (item.empty() ? !is_worn_place(place) : worn_place(item) != place)
        return "unknown_item";
    if (!item.empty() && !_back_end.part<Economy>().owns(user_id, item))
        return "not_owned";
    // Clearing a place stores an empty item and keeps the row.
    _back_end.database.run("INSERT INTO worn_looks (user_id, place, item) VALUES ($1, $2, $3) "
                           "ON CONFLICT (user_id, place) DO UPDATE SET item = excluded.item",
        user_id, place, item);
    return "";
}

void WornLooks::describe(const std::string& user_id, Json& economy)
{
    economy["worn"] = worn_by(user_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// In matches

/// Adds what a player wears to `message`, where `names` gives the name for each kind. For example, "skin" becomes
/// `message["skins"][owner]`, and "identity_3" becomes `message["identity"][owner]["3"]`.
static void _add_worn(
    const Json& worn, const std::string& owner, std::initializer_list<std::array<const char*, 2>> names, Json& message)
{
    for (const auto& [place, item] : worn.items())
        for (const auto& [kind, name] : names) {
            // For "identity_3", the kind is what precedes the underscore, and the rest, "3",
            // becomes the key. Without an underscore, the whole place is the kind. Places whose
            // kind isn't in `names` are skipped.
            const std::size_t end = place.find('_');
            if (place.substr(0, end) != kind)
                continue;
            Json& entry = message[name][owner];
            if (end == place.npos)
                entry = item;
            else
                entry[place.substr(end + 1)] = item;
        }
}

void WornLooks::describe_lobby(const MatchFacts& match, Json& lobby_state)
{
    // Both keys are there even if nobody wears anything.
    lobby_state["skins"] = lobby_state["identity"] = Json::object();
    for (const MatchFacts::Player& player : match.players)
        _add_worn(worn_by(player.user_id), player.user_id, {{"skin", "skins"}, {"identity", "identity"}}, lobby_state);
}

void WornLooks::begins(const MatchFacts& match)
{
    // From here on the match shows this copy, whatever the players put on elsewhere.
    auto& seats = _tables[match.id];
    for (const MatchFacts::Player& player : match.players)
        seats[player.seat].worn = worn_by(player.user_id);
}

void WornLooks::describe_start(const MatchFacts& match, Json& match_start)
{
    for (const char* name : {"equippedSkins", "equippedYards", "equippedEmotes", "equippedIdentity"})
        match_start[name] = Json::object();
    // Reads the seats that begins() has filled, so it must come after it. Here the owner is the
    // number of the seat, while in lobbies it is the player's id.
    for (const auto& [number, seat] : _tables[match.id])
        _add_worn(seat.worn, std::to_string(number),
            {{"skin", "equippedSkins"}, {"yard", "equippedYards"}, {"emote", "equippedEmotes"},
                {"identity", "equippedIdentity"}},
            match_start);
}

std::optional<std::string> WornLooks::take(
    MatchAudience& audience, const MatchFacts& match, const std::string& user_id, MatchOp op, const Json& data)
{
    // No value means that the operation is for somebody else; "" means that it was carried out.
    if (op != MatchOp::INTENT_LOADOUT_CHANGE)
        return {};
    const auto table = _tables.find(match.id);
    if (table == _tables.end())
        return "loadout_not_playing";
    const auto player = std::ranges::find(match.players, user_id, &MatchFacts::Player::user_id);
    if (player == match.players.end())
        return "loadout_not_participant";
    // The codes get a prefix for clients: "cooldown" becomes "loadout_cooldown".
    const std::string refusal = _change(audience, player->seat, table->second[player->seat], user_id, data);
    return refusal.empty() ? "" : "loadout_" + refusal;
}

std::string WornLooks::_change(
    MatchAudience& audience, int number, Seat& seat, const std::string& user_id, const Json& data)
{
    // Exactly one of the two places may be given. With both, the size is 2; with neither, "yard"
    // is missing; each is invalid.
    const std::string place = data.contains("skin") ? "skin" : "yard";
    if (data.size() != 1 || !data.contains(place) || !data[place].is_string())
        return "invalid";
    const std::string item = data[place];
    const std::int64_t now = _back_end.clock.milliseconds();
    if (seat.changes >= MOST_CHANGES)
        return "limit";
    // `changed_at_ms` starts at -PAUSE_MS, so that even at time 0 the first change needn't wait: 0
    // + 19,000 isn't less than 19,000.
    if (now - seat.changed_at_ms < PAUSE_MS)
        return "cooldown";
    if (item == text_in(seat.worn, place))
        return "unchanged";
    // Checks that the player owns the item, and stores it. The seat changes only afterwards, so a
    // refused attempt costs neither a change nor a pause.
    if (const std::string refusal = wear(user_id, place, item); !refusal.empty())
        return refusal;
    seat.worn[place] = item;
    seat.changes++;
    seat.changed_at_ms = now;
    // Everybody gets the whole look of the seat, not just what has changed. After the first
    // change, 2 are left.
    audience.tell_all(MatchOp::LOADOUT_CHANGED,
        {{"seat", number}, {"skin", text_in(seat.worn, "skin")}, {"yard", text_in(seat.worn, "yard")},
            {"changesLeft", MOST_CHANGES - seat.changes}});
    return "";
}
