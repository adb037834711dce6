/*
 * Builds the scene of a match and takes it from an empty board to the first turn. The constructor
 * creates the parts; `ready` starts `_open`, which takes a pending save, sets up the board, places
 * the pawns, waits for the intro and then starts the turns or hands over to a race. `_start_kind`,
 * chosen in `_prepare_board_state`, later decides how turns begin, which side the camera takes and
 * whether a live match is joined. The signals of `MatchOpening` are emitted between these steps,
 * so moving a step changes what their listeners find.
 */
#include "game/table/board/match_scene.h"
#include "engine/base/log.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "engine/world/environment.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/match/ai_controller.h"
#include "game/ludo/match/save_manager.h"
#include "game/ludo/match/scenario_state.h"
#include "game/ludo/rules/as_json.h"
#include "game/table/board/board_roll_trigger.h"
#include "game/table/board/camera/camera_director.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/board/flags/board_flag_manager.h"
#include "game/table/board/hand/move_speed_boost.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/pawns/capture_locks.h"
#include "game/table/board/render_quality.h"
#include "game/table/board/sanctuary/sanctuary_controller.h"
#include "game/table/board/table/board_meshes.h"
#include "game/table/board/table/board_safe_markers.h"
#include "game/table/board/table/turn_indicator.h"

// Members are initialised in the order of their declaration in the class, whatever the order here.
// `_game_root` must therefore be declared before the parts that are added to it.
MatchScene::MatchScene()
    : _board(add<BoardRoot>()),
      _environment(add<Environment>()),
      _camera(add_part<CameraRig>(*this, "CameraRig")),
      _game_root(add_part<Node>(*this, "GameRoot")),
      _board_manager(add_part<BoardManager>(_game_root, "BoardManager")),
      _pawns(add_part<PawnController>(_game_root, "PawnController")),
      _speed_boost(add_part<MoveSpeedBoost>(_game_root, "MoveSpeedBoost")),
      _dice(add_part<DiceSystem>(_game_root, "DiceSystem")),
      _flags(add_part<BoardFlagManager>(_game_root, "BoardFlagManager")),
      _computer(add_part<AiController>(_game_root, "AiController")),
      _sanctuary(add_part<SanctuaryController>(_game_root, "SanctuaryController")),
      _assembly(add_part<BoardAssemblyDirector>(_game_root, "BoardAssemblyDirector")),
      _intro(add_part<MatchIntroDirector>(_game_root, "MatchIntroDirector")),
      _interface_layer(add_part<Layer>(*this, "UIManager"))
{
    add_part<BoardRollTrigger>(_game_root, "BoardRollTrigger").camera_rig = _camera;
    _speed_boost.camera_rig = _camera;
    _pawns.camera_rig = _camera;
    _environment.set_settings(surroundings());
    _camera.target = _board.arena_anchor;
    _camera.sides_root = _board.sides_root;
    _camera.tuning.expects_bars = true;
    // The board's assembly takes one second. Flying over every yard as well would soon be tiresome.
    _intro.intro_style = MatchIntroDirector::HERO_FLEX;
    // Without the camera's visits, `HERO_FLEX` only drops the yards one after the other.
    _intro.enabled = false;
}

Environment::Settings MatchScene::surroundings()
{
    return {.background = Color::hex("#0B1230"),
        .sky_top = Color::hex("#8FA4D8"),
        .sky_horizon = Color::hex("#E8C9A0"),
        .ground = Color::hex("#3A3040"),
        .ambient_energy = 0.62f};
}

void MatchScene::ready()
{
    // The opening waits for frames and for the intro, so the match isn't ready to play when this
    // method returns.
    _open();
}

Task<> MatchScene::_open()
{
    auto& opening = service<MatchOpening>();
    // Taken before `entered` is emitted, whose listeners expect `GameSetup` to describe a saved
    // match too. `_is_race` also needs to know whether there is a save.
    _save = service<SaveManager>().consume_pending_load();
    opening.entered.emit(*this);
    auto& turns = service<TurnManager>();
    auto& setup = service<GameSetup>();
    // Both flags are set early because later steps branch on them: `online` selects the source of
    // the pawns, and `runner_active` decides whether there are turns at all.
    turns.online = setup.mode == GameSetup::ONLINE;
    turns.runner_active = _is_race();

    _follow_settings();
    _prepare_board();
    co_await next_frame();
    _flags.tuning = load_record<BoardFlagTuning>("resources/board/BoardFlagTuning");
    _flags.setup(_pawns);
    turns.setup(_dice, _board_manager, &_pawns);
    // The computer player follows turns, which a race doesn't have.
    if (!turns.runner_active)
        _computer.setup(turns);
    _assembly.setup(_board, _pawns);
    _intro.setup(_board, _camera, _interface_layer, _assembly);
    _add_dice();
    _prepare_board_state();
    _take_seat();
    opening.prepared.emit(*this);
    // Spectators pass no seats, so the intro ends at once. Offline there is no single seat of this
    // device, hence -1.
    co_await _intro.play(setup.spectating ? Seats() : setup.get_active_players(), turns.online ? setup.local_seat : -1);
    _begin_gameplay();
}

bool MatchScene::_is_race()
{
    auto& setup = service<GameSetup>();
    // A saved match is continued with turns, whatever variant the setup names.
    if (_save || !FreestyleVariant::is_realtime(setup.freestyle_variant))
        return false;
    if (!setup.is_same_device_multiplayer())
        return true;
    log_warning("Runner : pas de jeu simultané à plusieurs sur un appareil — partie classique.");
    // The setup itself is changed, so that whoever reads the variant later also sees a classic
    // match.
    setup.freestyle_variant = FreestyleVariant::NONE;
    return false;
}

void MatchScene::_follow_settings()
{
    auto* settings = find_service<SettingsManager>();
    if (!settings)
        return;
    const auto take = [settings] {
        service<TurnManager>().preferences = {settings->validate_moves_enabled, settings->reduce_motion_enabled};
    };
    // The signals only report later changes, so the current values are taken once by hand. Each
    // change copies both settings again.
    take();
    settings->validate_moves_changed.connect(this, take);
    settings->reduce_motion_changed.connect(this, take);
}

void MatchScene::_prepare_board()
{
    // Comes first, because `all_pawns`, the camera director and the pawn controller below depend
    // on the board manager being set up.
    _board_manager.setup(_board, service<GameSetup>().get_active_players());
    _board_manager.validate_board();
    _board.add<BoardSafeMarkers>();
    add_part<CameraDirector>(_game_root, "CameraDirector").setup(_camera, _board_manager);
    _board.add<TurnIndicator>();
    _pawns.board_manager = _board_manager;
    _pawns.board_tuning = load_record<BoardTuning>("resources/board/BoardTuning");
    // Must follow the loading of the record above, or the speed boost would get the tuning from
    // before it.
    _speed_boost.board_tuning = _pawns.board_tuning;
    _pawns.setup(_board_manager.all_pawns);
    if (auto* quality = find_service<RenderQuality>())
        quality->apply_scene_quality(&_environment, &_board.key_light, &_board.fill_light);
}

void MatchScene::_add_dice()
{
    auto& dice = add_part<BoardDice3D>(*this, "BoardDice3D");
    dice.camera_rig = _camera;
    dice.set_position(LudoBoardLayout::CENTER - UP * board_meshes::THICKNESS);
}

/// Returns a server that does nothing if there is none.
static MatchServer& _match_server()
{
    // Static, so that the returned reference stays valid after the call.
    static MatchServer nobody;
    auto* server = find_service<MatchServer>();
    return server ? *server : nobody;
}

/// Determines how play begins: exactly one of the cases applies.
void MatchScene::_prepare_board_state()
{
    // The order is a priority: online beats a save, and a save beats a scenario. A pending
    // scenario is only consumed in its own case, and if none applies, the pawns stay where the
    // board's setup put them.
    auto& scenarios = service<ScenarioState>();
    if (service<TurnManager>().online) {
        _start_kind = ONLINE;
        // Kept in a member, as `_begin_turn_loop` later reads the turn timer and the strikes from
        // it.
        _server_start = _match_server().last_match_start();
        _start_active_player = int32_in(_server_start, "activePlayer");
        _place_pawns(pawns_in(_server_start, "allPawns"), "NetworkManager");
    } else if (_save) {
        _start_kind = SAVE;
        _start_active_player = _save->active_player;
        _place_pawns(_save->pawns, "SaveManager");
    } else if (scenarios.has_pending()) {
        // Breaches of the rules are only logged below; the scenario is played all the same.
        const Scenario scenario = scenarios.consume();
        _start_kind = SCENARIO;
        _start_active_player = scenario.active_player;
        _place_pawns(scenario.pawn_entries, "ScenarioSetup");
        for (const std::string& warning : RuleEngine::validate_scenario(_board_manager.all_pawns))
            log_warning("ScenarioSetup: {}", warning);
    }
}

void MatchScene::_place_pawns(const std::vector<Pawn>& entries, std::string_view source)
{
    for (const std::string& warning : _board_manager.apply_scenario(entries))
        log_warning("{}: {}", source, warning);
    // `_prepare_board` has set up the controller with the pawns in their first places, so it is
    // repeated now that they have moved. The flags are refreshed after that.
    _pawns.setup(_board_manager.all_pawns);
    _flags.refresh_barrier_flags(false); // no move has formed these barriers
}

/// Online, players see the board from their own side, and spectators from the side of the player whose turn it is.
void MatchScene::_take_seat()
{
    const auto& setup = service<GameSetup>();
    // Needs `_start_active_player`, so this must run after `_prepare_board_state`. Offline the
    // camera's side is left alone.
    if (_start_kind == ONLINE)
        _camera.take_side(setup.spectating ? _start_active_player : setup.local_seat);
}

void MatchScene::_begin_gameplay()
{
    auto& opening = service<MatchOpening>();
    if (service<TurnManager>().runner_active)
        opening.racing.emit(*this);
    else {
        // The turn must have begun before the computer is asked to check whose it is.
        _begin_turn_loop();
        _computer.check_current_turn();
    }
    _sanctuary.setup(_board_manager, _pawns);
    opening.begun.emit(*this);
    service<SaveManager>().mark_clean();
    opening.settled.emit(*this);
    // An online race gets here too, since `_start_kind` doesn't depend on whether there are turns.
    if (_start_kind == ONLINE)
        _join_live_match();
}

void MatchScene::_begin_turn_loop()
{
    auto& turns = service<TurnManager>();
    switch (_start_kind) {
    case NEW:
        return turns.start_new_game();
    case SAVE:
        // `_save` is set whenever this case is reached, because only a save selects it.
        return turns.start_from_save(_start_active_player, _save->ranking, _save->rules);
    case SCENARIO:
        return turns.start_from_scenario(_start_active_player);
    case ONLINE:
        // The server's pawns are already in place, so the match starts like a scenario. Only
        // players get the timer and the strikes; spectators have no turn to lose.
        turns.start_from_scenario(_start_active_player);
        if (!service<GameSetup>().spectating)
            turns.apply_server_turn_timer(int32_in(_server_start, "turnTimerSec"), int32_in(_server_start, "strikes"));
    }
}

/// Applies what has happened since the server started the match, now that everything is there to display it.
void MatchScene::_join_live_match()
{
    auto& turns = service<TurnManager>();
    // The state is taken out of the setup, so that it can't be applied again to a later match. If
    // it is empty, only the messages are released.
    if (const Json live = std::exchange(service<GameSetup>().spectate_live, Json::object()); !live.empty()) {
        turns.restore_live_state(live);
        // Reads the locked pawns from the turn manager, so it must follow `restore_live_state`.
        _pawns.get_locks().restore(turns.locked_pawn_ids());
        if (auto* dice = BoardDice3D::find_active(tree()))
            dice->lie_as_thrown();
    }
    // Comes last, so that the messages act on the restored state and aren't overwritten by it.
    _match_server().release_gameplay_messages();
}
