/*
 * Converts positions between JSON and BoardPosition. Reading is lenient about single pawns: an
 * entry with an unknown id or state is dropped, while a progress outside the range of its state is
 * clamped. The same ranges limit the number field of the pawn rows, so files and controls agree.
 */
#include "tools/gallery/workshop/scenario/board_position.h"
#include "game/ludo/rules/board_config.h"

std::pair<int, int> BoardPosition::progress_range(PawnState state)
{
    switch (state) {
    case PawnState::RING:
        return {0, BoardConfig::HOME_ENTRY_PROGRESS - 1};
    case PawnState::HOME_LANE:
        return {BoardConfig::HOME_ENTRY_PROGRESS, BoardConfig::FINISH_PROGRESS - 1};
    case PawnState::FINI:
        return {BoardConfig::FINISH_PROGRESS, BoardConfig::FINISH_PROGRESS};
    case PawnState::MAISON:
    case PawnState::CAPTURED:
        break;
    }
    // Pawns off the track have the single progress -1, which also overrides any progress that a
    // file gives them.
    return {-1, -1};
}

static std::optional<Pawn> _pawn_from(const Json& entry)
{
    Pawn pawn{.id = int32_in(entry, "id", -1), .state = PawnState(int32_in(entry, "state"))};
    if (pawn.id < 0 || pawn.id >= PawnList::CAPACITY || name_of(pawn.state).empty())
        return {};
    // The seat follows from the id, so files don't store it. With four pawns per player, id 6
    // would belong to seat 1.
    pawn.player = pawn.id / BoardConfig::PAWNS_PER_PLAYER;
    const auto [least, most] = BoardPosition::progress_range(pawn.state);
    pawn.progress = std::clamp(int32_in(entry, "progress", least), least, most);
    const int captor = int32_in(entry, "captor_id", -1);
    if (pawn.state == PawnState::CAPTURED && BoardConfig::is_seat(captor))
        pawn.captor_id = captor;
    return pawn;
}

std::optional<BoardPosition> BoardPosition::from_json(const Json& document)
{
    if (!document.is_object() || !document.contains("pawns"))
        return {};
    BoardPosition position{.name = text_in(document, "name"),
        .active_player = std::clamp(int32_in(document, "active_player"), 0, BoardConfig::PLAYER_COUNT - 1)};
    for (const Json& entry : list_in(document, "pawns"))
        if (const auto pawn = _pawn_from(entry))
            position.pawns.push_back(*pawn);

    const Json& setup = dictionary_in(document, "setup");
    if (setup.empty())
        return position;
    static constexpr std::string_view OPPONENTS[] = {"humans", "ai_easy", "ai_hard"};
    const auto* named = std::ranges::find(OPPONENTS, text_in(setup, "opponents"));
    // An unknown word leaves `opponents` unset, which keeps the current choice on the screen.
    if (named != std::end(OPPONENTS))
        position.opponents = BoardPosition::Opponents(named - OPPONENTS);
    if (const int count = int32_in(setup, "player_count"); count >= 2 && count <= BoardConfig::PLAYER_COUNT)
        position.player_count = count;
    // Set whenever there is a setup, so a missing "win_mode" selects the first-winner mode.
    position.full_ranking = text_in(setup, "win_mode") == "full_ranking";
    return position;
}

/// The keys are sorted, so that files can be compared.
Json BoardPosition::to_json() const
{
    // The match settings aren't written, so loading a saved position leaves those choices alone.
    Json entries = Json::array();
    for (const Pawn& pawn : pawns)
        entries.push_back(
            {{"captor_id", pawn.captor_id}, {"id", pawn.id}, {"progress", pawn.progress}, {"state", int(pawn.state)}});
    return {{"active_player", active_player}, {"name", name}, {"pawns", std::move(entries)}};
}
