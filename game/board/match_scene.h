#pragma once
#include "engine/world/environment.h"
#include "game/match/saved_game.h"

class AiController;
class BoardFlagManager;
class BoardManager;
class BoardRoot;
class CameraRig;
class DiceSystem;
class MoveSpeedBoost;
class PawnController;
class SanctuaryController;

/// The scene in which every match is played. It puts the parts of a match together, in the order in which they rely on
/// each other, and starts play from one of four beginnings.
class MatchScene : public Node {
public:
    static constexpr std::string_view SCENE = "scenes/main";

    MatchScene();
    /// The sky and the light around the board.
    static Environment::Settings surroundings();

private:
    void ready() override;
    Task<> _open();
    void _follow_settings();
    void _prepare_board();
    void _add_dice();
    void _prepare_board_state();
    void _place_pawns(const std::vector<Pawn>& entries, std::string_view source);
    void _begin_gameplay();
    void _begin_turn_loop();

    // What stands in the scene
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

    // How play begins
    enum Start { NEW, SAVE, SCENARIO, ONLINE };
    Start _start = NEW;
    int _start_active_player = 0;
    std::optional<SavedGame> _save;
};
