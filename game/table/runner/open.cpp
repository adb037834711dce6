#include "game/table/runner/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/hud/player_hud.h"
#include "game/table/runner/board/runner_board_view.h"
#include "game/table/runner/controller/runner_controller.h"
#include "game/table/runner/hud/runner_hud.h"

static Seats _computer_seats(const GameSetup& setup)
{
    Seats seats;
    for (const int seat : setup.get_active_players())
        if (setup.is_ai(seat))
            seats.add(seat);
    return seats;
}

static int _local_seat(const GameSetup& setup)
{
    if (setup.mode == GameSetup::ONLINE)
        return setup.local_seat;
    for (const int seat : setup.get_active_players())
        if (!setup.is_ai(seat))
            return seat;
    return -1;
}

static void _prepare_race(MatchScene& match)
{
    auto& turns = service<TurnManager>();
    if (!turns.runner_active)
        return;
    PawnController& pawns = match.pawns();
    pawns.pawn_activated.disconnect(&turns);
    pawns.pawn_deactivated.disconnect(&turns);
    pawns.pawn_click_rejected.disconnect(&turns);
    const auto& setup = service<GameSetup>();
    const auto* server = find_service<MatchServer>();
    const Json start = turns.online && server ? server->last_match_start() : Json::object();
    auto& race = match.game_root().add<RunnerController>();
    race.spectating = setup.spectating;
    race.setup(match.board_manager(), &pawns, turns.online, _local_seat(setup), _computer_seats(setup),
        dictionary_in(dictionary_in(start, "freestyle"), "config"));
}

static void _begin_race(MatchScene& match)
{
    const auto& setup = service<GameSetup>();
    auto& race = *match.game_root().find<RunnerController>("RunnerController");
    race.begin();
    service<GameEvents>().match_context_started.emit(setup.mode, setup.win_mode(), setup.player_count,
        race.local_seat < 0 ? Seats() : Seats{race.local_seat}, _computer_seats(setup));
}

static void _show_race(MatchScene& match)
{
    auto* race = match.game_root().find<RunnerController>("RunnerController");
    if (!race)
        return;
    auto view = std::make_unique<RunnerBoardView>();
    view->board_manager = match.board_manager();
    view->pawn_controller = match.pawns();
    view->controller = race;
    view->viewer_seat = race->local_seat;
    auto& shown = static_cast<RunnerBoardView&>(match.board().add_child(std::move(view)));

    auto* player_hud = match.interface_layer().find<PlayerHUD>("PlayerHUD");
    if (!player_hud)
        return;
    player_hud->hide_turn_chrome();
    // Directly above the player HUD that it extends, so that dialogs and menus stay above both.
    match.interface_layer().add_child(
        std::make_unique<RunnerHud>(*race, match.pawns(), shown, *player_hud, match.camera()), player_hud->index() + 1);
}

void open_runner(Tree& tree)
{
    service<GameSetup>().playable_variants.push_back(std::string(FreestyleVariant::RUNNER));
    auto& opening = service<MatchOpening>();
    opening.prepared.connect(_prepare_race);
    opening.racing.connect(_begin_race);
    opening.begun.connect(_show_race);
}
