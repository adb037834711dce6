/*
 * Supplies a made-up match of four players for a spectator. snapshot() describes the match at the
 * moment of joining, and play_feed() continues from there by emitting the signals of the rest
 * through GameEvents, with pauses between them. The two belong together: the first moves of the
 * feed use up the dice that the snapshot leaves on the table. If a folder for pictures is given,
 * two are saved on the way and the program ends.
 */
#include "tools/gallery/connections/online/spectate_demo.h"
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/rules/as_json.h"
#include "game/ludo/rules/board_config.h"
#include "tools/gallery/workshop/errands/errand.h"

using enum PawnState;

/// Returns the folder for pictures, or "" if none are wanted.
static std::string _picture_folder()
{
    // getenv() returns null for a variable that isn't set, hence the check before it is used as a
    // text.
    const char* usual = std::getenv("SPECTATE_SHOT_DIR");
    return errand::text("--shot=", usual ? usual : "");
}

static Json _pawns()
{
    // Pawns are appended seat by seat with consecutive ids, so a pawn's id is also its index here.
    // With four pawns each, seat 2 starts at 8. The second loop relies on this.
    Json pawns = Json::array();
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        for (const Pawn& pawn : BoardConfig::create_player_pawns(seat, seat * BoardConfig::PAWNS_PER_PLAYER))
            pawns.push_back(as_json(pawn));
    // Pawns that aren't listed keep the state they were created with.
    constexpr struct {
        int id;
        PawnState state;
        int progress;
    } ON_THEIR_WAY[] = {{0, RING, 30}, {1, RING, 12}, {2, HOME_LANE, 54}, {4, RING, 40}, {5, RING, 5}, {8, RING, 20},
        {9, RING, 20}, {12, RING, 33}};
    for (const auto& [id, state, progress] : ON_THEIR_WAY) {
        pawns[std::size_t(id)]["state"] = int(state);
        pawns[std::size_t(id)]["progress"] = progress;
    }
    return pawns;
}

// "start" holds what was settled when the match began, and its pawns are left empty; "live" holds
// the present positions. Seat 2 is in the middle of its turn with die 0 showing 3 and die 1
// showing 5, which play_feed() then spends.
Json SpectateDemo::snapshot()
{
    const Json none = Json::object();
    return {{"start",
                {{"seatOfUser", {{"demo-awa", 0}, {"demo-koffi", 1}, {"demo-lea", 2}, {"demo-paul", 3}}},
                    {"activePlayers", {0, 1, 2, 3}}, {"allPawns", Json::array()}, {"activePlayer", 0},
                    {"displayNames", {{"0", "Awa"}, {"1", "Koffi"}, {"2", "Léa"}, {"3", "Paul"}}},
                    {"countries", {{"0", "FR"}, {"1", "CI"}, {"2", "SN"}, {"3", "CM"}}}, {"avatars", none},
                    {"friendable", none}, {"equippedSkins", none}, {"equippedYards", none}, {"equippedEmotes", none},
                    {"equippedIdentity", none}, {"turnTimerSec", 20}, {"strikes", 0}}},
        {"live",
            {{"allPawns", _pawns()}, {"activePlayer", 2}, {"turnState", "WAITING_FOR_SELECTION"},
                {"dicePool", {{{"id", 0}, {"value", 3}}, {{"id", 1}, {"value", 5}}}}, {"lockedPawnIds", Json::array()},
                {"doubleSixActive", false}, {"rollChainCount", 1}, {"remainingPlayers", {0, 1, 2, 3}},
                {"finishOrder", Json::array()}, {"turnTimerSec", 14}, {"strikes", 1}}}};
}

/// Returns the message about a move. The seat's last die also ends its turn and its remaining time.
static Json _move(int seat, int pawn_id, int die_id, int value, bool is_last, int strikes)
{
    // The first die of a turn leaves the seat waiting for another selection with 15 seconds; the
    // last one gives "TURN_ENDED" and 0.
    return {{"seat", seat}, {"pawnId", pawn_id}, {"dieValues", {value}}, {"dieIds", {die_id}}, {"wasCombined", false},
        {"nextState", is_last ? "TURN_ENDED" : "WAITING_FOR_SELECTION"}, {"turnTimerSec", is_last ? 0 : 15},
        {"strikes", strikes}};
}

Task<> SpectateDemo::play_feed()
{
    constexpr bool LAST = true;
    auto& events = service<GameEvents>();
    // Nothing is emitted before the match has started, as its first picture and moves need the
    // match on screen.
    co_await events.game_started;
    co_await seconds(step_delay + 1);
    co_await _take_picture("1_en_cours");

    // Seat 2 spends the snapshot's dice on pawn 8, first the 3 and then the 5. Only then does the
    // turn pass to seat 3.
    events.net_move_applied.emit(_move(2, 8, 0, 3, !LAST, 1));
    co_await seconds(step_delay);
    events.net_move_applied.emit(_move(2, 8, 1, 5, LAST, 1));
    events.net_turn_changed.emit(2, 3, 20, 0);
    co_await seconds(step_delay);

    // Die ids start again at 0 with the new roll. The two moves that follow must name the same ids
    // and values: die 0 with 4, die 1 with 2.
    events.net_roll_result.emit({{"seat", 3}, {"a", 4}, {"b", 2}, {"isDouble", false},
        {"dicePool", {{{"id", 0}, {"value", 4}}, {{"id", 1}, {"value", 2}}}}, {"nextState", "WAITING_FOR_SELECTION"},
        {"turnTimerSec", 20}, {"strikes", 0}});
    co_await seconds(step_delay + 1.5);
    events.net_move_applied.emit(_move(3, 12, 0, 4, !LAST, 0));
    co_await seconds(step_delay);
    events.net_move_applied.emit(_move(3, 12, 1, 2, LAST, 0));
    events.net_turn_changed.emit(3, 0, 20, 0);
    co_await seconds(step_delay);

    events.net_game_over.emit({2});
    // Leaves the end of the match time to appear before it is pictured.
    co_await seconds(6);
    co_await _take_picture("2_fin");
    // Without a folder the program goes on, and the finished match stays open.
    if (!_picture_folder().empty())
        errand::end(_has_failed);
}

Task<> SpectateDemo::_take_picture(std::string label)
{
    const std::string folder = _picture_folder();
    if (folder.empty())
        co_return;
    co_await next_frame();
    // Collects failures over both pictures: a success later on doesn't clear an earlier failure,
    // and the picture is attempted even if one has failed already.
    _has_failed |= !errand::take_picture(fmt::format("{}/{}.png", folder, label));
}
