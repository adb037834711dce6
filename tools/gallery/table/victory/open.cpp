/*
 * Registers one scene for each row of a table of results. Building a scene fills the shared
 * GameSetup and a pending position first, then creates the match and adds a Finish node to it.
 * That node skips the intro, emits the captures, losses, doors and barriers of the row, moves the
 * clock forward, and announces the winner and the ranking, so that the match ends without being
 * played.
 */
#include "tools/gallery/table/victory/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/scenario_state.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "tools/gallery/table/victory/made_up_company.h"
#include "tools/gallery/table/victory/victory_screen_demo.h"

using enum PawnState;

namespace {

/// The end of a match, and what happened to the first seat during the match.
struct Ending {
    const char* name;
    GameSetup::Mode mode = GameSetup::VS_COMPUTER;
    int seats = 4;
    bool plays_all_places = false;
    // Seats in order of arrival. The first one is the winner, so it can't be empty.
    Seats ranking;
    int captures = 0, losses = 0, doors = 0, barriers = 0;
    bool is_spectating = false;
};

/// Ends the match above it.
class Finish : public Node {
public:
    explicit Finish(const Ending& ending) : _ending(ending) { }

private:
    void ready() override { _end(); }
    Task<> _end();

    // Not a copy: the row must outlive this node, as those of the static table do.
    const Ending& _ending;
};

}

// The scene builders keep references to these rows, so the table must not change once they are
// registered.
static const std::vector<Ending> ENDINGS{
    {"victory_win", GameSetup::VS_COMPUTER, 4, false, {0}, 4, 3, 1, 2},
    {"victory_plain", GameSetup::VS_COMPUTER, 2, false, {0}, 1, 0, 0, 0},
    {"victory_defeat", GameSetup::VS_COMPUTER, 4, false, {2}, 1, 4, 0, 2},
    {"victory_places", GameSetup::VS_COMPUTER, 4, true, {3, 0, 1, 2}, 3, 2, 0, 0},
    {"victory_table", GameSetup::LOCAL, 4, false, {1}, 0, 0, 0, 0},
    {"victory_table_places", GameSetup::LOCAL, 4, true, {1, 3, 0, 2}, 0, 0, 0, 0},
    {"victory_online", GameSetup::ONLINE, 4, true, {0, 2, 1, 3}, 5, 3, 2, 0},
    {"victory_watch", GameSetup::ONLINE, 4, true, {2, 0, 1, 3}, 0, 0, 0, 0, true},
};

Task<> Finish::_end()
{
    co_await frames(2);
    // The cast isn't checked, so this node must be a direct child of a MatchScene, as _build makes
    // it.
    static_cast<MatchScene*>(parent())->intro().skip();
    co_await seconds(0.5);
    auto& events = service<GameEvents>();
    const int winner = _ending.ranking[0], loser = (winner + 1) % 4;
    // The counts belong to the winner in a local match, and to seat 0 otherwise. In
    // "victory_defeat", seat 2 wins but seat 0 gets the capture and the four losses.
    const int player = _ending.mode == GameSetup::LOCAL ? winner : 0;
    for (int i = 0; i < _ending.captures; i++)
        events.pawn_captured.emit({.player = loser}, {.player = player});
    for (int i = 0; i < _ending.losses; i++)
        events.pawn_captured.emit({.player = player}, {.player = loser});
    for (int i = 0; i < _ending.doors; i++)
        events.move_validated.emit({.player = player}, 6, {.gate_break = true, .extra_captured_pawns = {5}});
    for (int i = 0; i < _ending.barriers; i++)
        events.barrier_set_changed.emit(player, {i}, {});
    // Comes before the victory event, so that its listeners already read the later time. 725 s is
    // 12 min 5 s.
    tree().clock().set_unix_milliseconds(tree().clock().unix_milliseconds() + 725'000); // as if it had taken 12 minutes
    events.victory.emit(winner);
    events.game_over.emit(_ending.ranking);
}

static std::unique_ptr<Node> _build(const Ending& ending)
{
    auto& setup = service<GameSetup>();
    setup.player_count = ending.seats;
    setup.mode = ending.mode;
    setup.player_types.fill(ending.mode == GameSetup::LOCAL ? GameSetup::HUMAN : GameSetup::AI);
    // Comes after the fill, which would otherwise leave seat 0 to the computer.
    setup.player_types[0] = GameSetup::HUMAN;
    // Only a player in an online match has a local seat. "victory_watch" is online too, but gets
    // -1.
    setup.local_seat = ending.mode == GameSetup::ONLINE && !ending.is_spectating ? 0 : -1;
    setup.spectating = ending.is_spectating;
    setup.rules = MatchRules::tamo();
    setup.set_win_mode(ending.plays_all_places ? GameSetup::FULL_RANKING : GameSetup::FIRST_WINNER);
    const int winner = ending.ranking[0];
    const Seats seats = setup.get_active_players();
    std::vector<Pawn> pawns{{12, -1, RING, 12}, {5, -1, RING, 30}, {6, -1, HOME_LANE, 53}, {9, -1, RING, 20}};
    // There are four ids per seat, so id / 4 is the seat: 12 belongs to seat 3, 5 and 6 to seat 1.
    // The winner's pawns are dropped because the loop below adds them again: with winner 1 it adds
    // 4, 5 and 6, and 5 and 6 would be there twice. Seats that don't take part in the match are
    // dropped as well.
    std::erase_if(pawns, [&](const Pawn& pawn) { return pawn.id / 4 == winner || !seats.contains(pawn.id / 4); });
    for (int slot = 0; slot < 3; slot++)
        pawns.push_back({4 * winner + slot, -1, FINI, 56});
    service<ScenarioState>().set_pending(pawns, 0);
    auto scene = std::make_unique<MatchScene>();
    if (ending.mode == GameSetup::ONLINE) {
        service<NetworkManager>().match_id = "gallery"; // otherwise, the match would count as lost
        // Added before Finish, so that its services are there when the match ends.
        scene->add<MadeUpCompany>();
    }
    scene->add<Finish>(ending);
    return scene;
}

void open_gallery_victory(Tree&)
{
    for (const Ending& ending : ENDINGS)
        scenes::add(std::string("scenes/test/") + ending.name, [&ending] { return _build(ending); });
    scenes::add<VictoryScreenDemo>("scenes/demo/victory_screen_demo");
}
