#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/scenario_state.h"
#include "game/table/runner/board/runner_board_view.h"
#include "game/table/runner/controller/runner_controller.h"
#include "tools/gallery/table/runner/open.h"
#include "tools/gallery/table/runner/stand_in.h"

using enum PawnState;

namespace {

/// Shows everything that the board can show, as if the player had chosen a die.
class Decorator : public Node {
    void ready() override { _decorate(); }
    Task<> _decorate()
    {
        // The wait lets the match build its controller and board, which are looked up by name next
        // and must exist by then.
        co_await seconds(2);
        auto& race = *parent()->find<RunnerController>("RunnerController");
        auto& board = *tree().root().find<RunnerBoardView>("RunnerBoardView");
        race.session.shields = {0, 5};
        race.session.bonuses = {{6, BONUS_TURBO, 99}, {19, BONUS_EXTRA_DIE, 99}, {32, BONUS_SHIELD, 99}};
        race.session.mines.add({24, 0});
        race.session.waves = {4, 0, -1, 30};
        race.state_changed.emit();
        // These targets fit the pawns of MIDDLE: pawn 0 goes from 20 to 25, pawn 1 from 6 to 9,
        // and pawn 2 from 53 to 56, which finishes it.
        board.show_targets(
            std::vector<RunnerMove>{{.pawn = 0, .state = RING, .progress = 25},
                {.pawn = 1, .state = RING, .progress = 9, .mine = 9}, {.pawn = 2, .state = FINI, .progress = 56}},
            0);
        if (shows_cells)
            board.show_mine_cells(true);
    }

public:
    // Read after the two-second wait in _decorate(), so it can still be set once the node has been
    // added.
    bool shows_cells = false;
};

}

// Being empty, it makes race_against_computers() leave the scenario unset.
static const std::vector<Pawn> START;
static const std::vector<Pawn> MIDDLE{{0, -1, RING, 20}, {1, -1, RING, 6}, {2, -1, HOME_LANE, 53}, {4, -1, RING, 3},
    {5, -1, RING, 31}, {8, -1, RING, 30}, {9, -1, RING, 4}, {11, -1, FINI, 56}, {12, -1, RING, 44}, {13, -1, RING, 12}};
// Pawn 3 is 3 steps and pawn 7 is 2 steps away from 56, where finished pawns stand.
static const std::vector<Pawn> END{{0, -1, FINI, 56}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, HOME_LANE, 53},
    {4, -1, FINI, 56}, {5, -1, FINI, 56}, {6, -1, FINI, 56}, {7, -1, HOME_LANE, 54}, {8, -1, FINI, 56},
    {9, -1, FINI, 56}, {10, -1, FINI, 56}, {11, -1, RING, 48}, {12, -1, FINI, 56}, {13, -1, FINI, 56},
    {14, -1, FINI, 56}, {15, -1, RING, 44}};

std::unique_ptr<MatchScene> race_against_computers(const std::vector<Pawn>& pawns, bool is_from_above)
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    setup.freestyle_variant = FreestyleVariant::RUNNER;
    if (!pawns.empty())
        service<ScenarioState>().set_pending(pawns, 0);
    // Written for both views, because the settings are shared and an earlier scene may have left
    // the other one.
    service<SettingsManager>().board_view_mode = is_from_above ? SettingsManager::TOP_DOWN : SettingsManager::IMMERSIVE;
    return std::make_unique<MatchScene>();
}

void open_gallery_runner(Tree& tree)
{
    for (const bool shows_cells : {false, true})
        scenes::add(std::string("scenes/test/race_marks") + (shows_cells ? "_cells" : ""), [shows_cells] {
            auto match = race_against_computers(MIDDLE, false);
            match->game_root().add<Decorator>().shows_cells = shows_cells;
            return match;
        });
    // The scenes capture these pointers and use them when they are opened, which works because the
    // lists are static.
    static constexpr std::pair<const char*, const std::vector<Pawn>*> RACES[] = {
        {"race_start", &START}, {"race_middle", &MIDDLE}, {"race_end", &END}};
    for (const auto& [name, pawns] : RACES)
        for (const bool is_watched : {false, true})
            for (const bool is_from_above : {false, true})
                scenes::add(
                    std::string("scenes/test/") + name + (is_watched ? "_watched" : "") + (is_from_above ? "_top" : ""),
                    [=, pawns = pawns] {
                        auto match = race_against_computers(*pawns, is_from_above);
                        if (is_watched)
                            match->game_root().add<StandIn>();
                        return match;
                    });
    add_race_moments();
    add_runner_demo(tree);
}
