/*
 * Converts a saved game to JSON and back. Writing covers the whole position, while reading checks
 * that the document is a saved game at all and then replaces or limits some unusable values. Files
 * that lack the newer entries can still be read: the win format is taken from an older key, and
 * the seats stay empty.
 */
#include "game/ludo/match/saved_game.h"

static constexpr int VERSION = 1;

template <class List> static Json _numbers(const List& list)
{
    Json numbers = Json::array();
    for (const auto& entry : list)
        numbers.push_back(int(entry));
    return numbers;
}

static Seats _seats_in(const Json& document, std::string_view key)
{
    Seats seats;
    for (const int seat : ints_in(document, key))
        seats.add(seat);
    return seats;
}

Json SavedGame::to_dict() const
{
    // The win format is written twice, as "win_mode" and within "rules". from_dict() reads the
    // first only if the second is missing.
    Json document{{"version", VERSION}, {"name", name}, {"timestamp", timestamp}, {"player_count", player_count},
        {"win_mode", int(rules.win_format)}, {"rules", rules.to_dict()}, {"active_player", active_player},
        {"remaining_players", _numbers(ranking.remaining_players)}, {"finish_order", _numbers(ranking.finish_order)},
        {"pawns", Json::array()}};
    for (const Pawn& pawn : pawns)
        document["pawns"].push_back(
            {{"id", pawn.id}, {"state", int(pawn.state)}, {"progress", pawn.progress}, {"captor_id", pawn.captor_id}});
    // Written only when true; from_dict() takes a missing entry as false.
    if (is_interrupted)
        document["interrupted"] = true;
    if (seats) {
        document["player_types"] = _numbers(seats->player_types);
        document["ai_difficulties"] = _numbers(seats->ai_difficulties);
        document["handed_to_ai_seats"] = _numbers(seats->handed_to_ai_seats);
    }
    return document;
}

static std::optional<SavedGame::SeatKinds> _seat_kinds_in(const Json& document)
{
    const std::vector<int> types = ints_in(document, "player_types");
    const std::vector<int> difficulties = ints_in(document, "ai_difficulties");
    SavedGame::SeatKinds kinds{.handed_to_ai_seats = _seats_in(document, "handed_to_ai_seats")};
    // Both lists must have one entry for each of the four seats. Otherwise the seats count as
    // unknown as a whole, and SaveManager falls back to the current setup.
    if (types.size() != kinds.player_types.size() || difficulties.size() != types.size())
        return {};
    for (std::size_t seat = 0; seat < types.size(); seat++) {
        // Only the exact AI value makes a computer seat; any other number becomes a person.
        // Difficulties are limited to the known range, so a negative number becomes 0.
        kinds.player_types[seat] = types[seat] == GameSetup::AI ? GameSetup::AI : GameSetup::HUMAN;
        kinds.ai_difficulties[seat] = AiDifficulty(std::clamp(difficulties[seat], 0, int(AiDifficulty::HEURISTIC)));
    }
    return kinds;
}

std::optional<SavedGame> SavedGame::from_dict(const Json& document)
{
    // The pawns are the one entry that is required. An empty list is accepted here.
    if (!document.is_object() || !document.contains("pawns"))
        return {};
    // This is a copy, so adding the older win format doesn't change the caller's document.
    Json rules = dictionary_in(document, "rules");
    if (!rules.contains("win_format")) // in older files
        rules["win_format"] = int_in(document, "win_mode");
    const int player_count = int32_in(document, "player_count");
    // Only 2 and 3 are kept as player counts. A missing count, 0 or 7 all become 4.
    SavedGame game{.name = text_in(document, "name"),
        .timestamp = text_in(document, "timestamp"),
        .is_interrupted = bool_in(document, "interrupted"),
        .player_count = player_count == 2 || player_count == 3 ? player_count : 4,
        .rules = MatchRules::from_dict(rules),
        .active_player = int32_in(document, "active_player"),
        .ranking = {_seats_in(document, "remaining_players"), _seats_in(document, "finish_order")},
        .seats = _seat_kinds_in(document)};
    // Missing ids and places become -1, the value that stands for none, since 0 could be a real
    // one.
    for (const Json& pawn : list_in(document, "pawns"))
        game.pawns.push_back({.id = int32_in(pawn, "id", -1),
            .state = PawnState(int32_in(pawn, "state")),
            .progress = int32_in(pawn, "progress", -1),
            .captor_id = int32_in(pawn, "captor_id", -1)});
    return game;
}
