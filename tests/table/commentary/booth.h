/*
 * Plays matches on the real board for the tests and records what the commentator says. The
 * constructor starts the services, open() builds a match from the given pawns, and roll() and
 * play() then act for whichever player has the turn. Each spoken line arrives through the spoke
 * signal and ends up in heard and last_line. Neither is cleared by open(), so a test that compares
 * several matches has to empty heard itself.
 */
#pragma once
#include "engine/files/assets.h"
#include "engine/sound/mixer.h"
#include "engine/world/world_view.h"
#include "game/ludo/match/dice_system.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/scenario_state.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/open.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/commentary/commentator.h"
#include "tests/interface/widgets/stage.h"

/// A match with its board and the commentator, whose lines are recorded.
struct Booth : Stage {
    Booth()
    {
        open_match(tree);
        open_board(tree);
        tree.start_service<Mixer>();
        voice = &tree.start_service<Commentator>();
        voice->spoke.connect([this](const std::string& situation, const std::string& line) {
            heard.push_back(situation);
            last_line = line;
        });
        setup = &service<GameSetup>();
    }
    void SetUp() override
    {
        if (!assets::exists(CommentaryCatalog::path_of("debut_01")))
            GTEST_SKIP() << "the game was built without voices";
    }

    void open(std::vector<Pawn> pawns = {}, int active_player = 0)
    {
        // The position is handed over before the scene changes, because the new match starts from
        // it.
        service<ScenarioState>().set_pending(std::move(pawns), active_player);
        auto scene = std::make_unique<MatchScene>();
        match = scene.get();
        tree.change_scene(std::move(scene));
        step(2);
        match->intro().skip();
        step(2);
    }
    TurnManager& turns() const { return service<TurnManager>(); }
    void listen(double seconds = 0.5) { tree.run_for(seconds); }
    /// Waits until the board has shown everything, and a little longer.
    void watch()
    {
        // The limit of 3000 frames lets a test go on and fail if the board never finishes
        // presenting, instead of hanging.
        for (int frame = 0; frame < 3000 && turns().is_presenting(); frame++)
            step();
        step(3);
    }
    /// Rolls the dice, and emits the signal with which the heads-up display shows them.
    void roll(int a, int b)
    {
        // The pair has to be forced before the roll is requested, and the reveal comes 0.8 seconds
        // later, as nothing else in this fixture emits it.
        match->dice().set_forced_pair(a, b);
        turns().request_roll();
        listen(0.8);
        service<GameEvents>().dice_revealed.emit(a, b);
        watch();
    }
    void play(int pawn, int value)
    {
        turns().set_active_pawn(pawn);
        // Only the first die with this value is tapped, so using both dice of a double takes two
        // calls. A value that is not in the pool taps nothing.
        for (const Die& die : DicePool(turns().dice_pool()))
            if (die.value == value) {
                turns().tap_die(die.id);
                break;
            }
        watch();
    }
    bool has_heard(std::string_view situation) const { return std::ranges::find(heard, situation) != heard.end(); }

    Commentator* voice;
    GameSetup* setup;
    MatchScene* match = nullptr;
    std::vector<std::string> heard; ///< the situations of all lines that were spoken
    std::string last_line;
};
