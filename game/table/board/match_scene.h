#pragma once
#include "engine/world/environment.h"
#include "game/ludo/match/saved_game.h"

class AiController;
class BoardAssemblyDirector;
class BoardFlagManager;
class BoardManager;
class BoardRoot;
class CameraRig;
class DiceSystem;
class Layer;
class MatchIntroDirector;
class MoveSpeedBoost;
class PawnController;
class SanctuaryController;

/// The scene in which every match is played. It creates the parts of a match in the order in which they depend on each
/// other, and starts play in one of four ways. Other modules add their parts through `MatchOpening`.
class MatchScene : public Node {
public:
    static constexpr std::string_view SCENE = "scenes/main";

    MatchScene();
    /// The sky and the light around the board.
    static Environment::Settings surroundings();

    BoardRoot& board() const { return _board; }
    BoardManager& board_manager() const { return _board_manager; }
    PawnController& pawns() const { return _pawns; }
    DiceSystem& dice() const { return _dice; }
    CameraRig& camera() const { return _camera; }
    MatchIntroDirector& intro() const { return _intro; }
    Node& game_root() const { return _game_root; }
    /// Holds what is displayed over the match, such as "PlayerHUD" and "VictoryScreen".
    Layer& interface_layer() const { return _interface_layer; }

private:
    void ready() override;
    Task<> _open();
    bool _is_race();
    void _follow_settings();
    void _prepare_board();
    void _add_dice();
    void _prepare_board_state();
    void _place_pawns(const std::vector<Pawn>& entries, std::string_view source);
    void _take_seat();
    void _begin_gameplay();
    void _begin_turn_loop();
    void _join_live_match();

    // Parts of the scene
    BoardRoot& _board;
    Environment& _environment;
    CameraRig& _camera;
    Node& _game_root;
    BoardManager& _board_manager;
    PawnController& _pawns;
    MoveSpeedBoost& _speed_boost;
    DiceSystem& _dice;
    BoardFlagManager& _flags;
    AiController& _computer;
    SanctuaryController& _sanctuary;
    BoardAssemblyDirector& _assembly;
    MatchIntroDirector& _intro;
    Layer& _interface_layer;

    // How play begins
    enum Start { NEW, SAVE, SCENARIO, ONLINE };
    Start _start_kind = NEW;
    int _start_active_player = 0;
    std::optional<SavedGame> _save;
    Json _server_start;
};
