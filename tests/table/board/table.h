/*
 * Sets up a complete match with its board for tests, with all seats played by the computer. The
 * constructor starts the services, and each call of open() or enter() then puts a new match scene
 * into the same tree. Tests move time forward by stepping the tree.
 */
#pragma once
#include "engine/scene/tree.h"
#include "game/ludo/match/ai_controller.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/scenario_state.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/open.h"
#include "game/table/board/pawns/pawn_controller.h"
#include <gtest/gtest.h>

/// A match with its board, without a display.
struct BoardTable {
    Tree tree;
    GameSetup* setup = nullptr;
    // Belongs to the tree and is replaced by each enter(), so references into an earlier match
    // must not be kept.
    MatchScene* match = nullptr;

    BoardTable()
    {
        open_match(tree);
        open_board(tree);
        setup = &service<GameSetup>();
        setup->mode = GameSetup::VS_COMPUTER;
        setup->player_types.fill(GameSetup::AI);
    }

    void open(std::uint64_t seed = 1)
    {
        enter(seed);
        match->intro().skip();
    }
    /// Opens the match before its board has arrived.
    void enter(std::uint64_t seed = 1)
    {
        auto scene = std::make_unique<MatchScene>();
        match = scene.get();
        // Both seeds are set before the scene enters the tree, so that the match begins with them.
        scene->find<DiceSystem>("DiceSystem")->set_seed_value(seed);
        scene->find<AiController>("AiController")->set_seed(seed);
        tree.change_scene(std::move(scene));
        tree.step(0);
        tree.step(0);
    }
    void open(std::vector<Pawn> pawns, int active_player = 0)
    {
        // The position must be waiting before the match is opened, which then starts from it.
        service<ScenarioState>().set_pending(std::move(pawns), active_player);
        open();
    }

    BoardManager& board() const { return *match->find<BoardManager>("BoardManager"); }
    PawnController& pawns() const { return *match->find<PawnController>("PawnController"); }
    TurnManager& turns() const { return service<TurnManager>(); }
};
