#pragma once
#include "engine/ui/layer.h"
#include "engine/world/world_view.h"
#include "game/ludo/match/dice_system.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/scenario_state.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/open.h"
#include "game/table/hud/dice/die_button.h"
#include "game/table/hud/open.h"
#include "game/table/hud/player_hud.h"
#include "tests/interface/widgets/stage.h"

/// A match with its heads-up display: one person against three computer players, on a phone in portrait.
struct HudTable : Stage {
    HudTable()
    {
        tree.start_service<WorldView>();
        open_match(tree);
        open_board(tree);
        open_hud(tree);
        setup = &service<GameSetup>();
        setup->mode = GameSetup::VS_COMPUTER;
        setup->player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
        hold({390, 844});
    }

    /// Gives the device a window of that size.
    void hold(Vec2 window)
    {
        turn_to(window);
        service<WorldView>().set_size(metrics->viewport_size);
        step(30);
    }
    void open(std::vector<Pawn> pawns = {}, int active_player = 0)
    {
        if (!pawns.empty())
            service<ScenarioState>().set_pending(std::move(pawns), active_player);
        tree.change_scene(MatchScene::SCENE);
        match = static_cast<MatchScene*>(tree.current_scene());
        step(2);
        match->intro().skip();
        step();
        hud = match->interface_layer().find<PlayerHUD>("PlayerHUD");
    }
    /// Sets up a match of that many people, who share the device.
    void seat(int people)
    {
        setup->player_count = people;
        setup->mode = GameSetup::LOCAL;
        setup->player_types.fill(GameSetup::HUMAN);
    }
    /// Rolls the dice, and waits until the board has shown everything.
    void roll(int a, int b)
    {
        match->dice().set_forced_pair(a, b);
        turns().request_roll();
        show();
    }
    void show()
    {
        for (int frame = 0; frame < 3000 && turns().is_presenting(); frame++)
            step();
        step(2);
    }

    TurnManager& turns() const { return service<TurnManager>(); }
    template <class T> T& part(std::string_view name) const { return *hud->find<T>(name); }
    std::string helper() const { return part<Label>("TurnHelperLabel").text(); }
    std::vector<DieButton*> dice() const { return part<Control>("DicePoolRow").all<DieButton>(); }

    GameSetup* setup;
    MatchScene* match = nullptr;
    PlayerHUD* hud = nullptr;
};
