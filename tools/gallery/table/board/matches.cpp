/*
 * Turns a table of positions into match scenes, two for each entry: one with the immersive view
 * and one from above. When such a scene is built, _build() puts the rules, the position and the
 * view into shared services, creates the match and, if the entry asks for it, fixes the dice of
 * the first roll. A separate scene without a match shows two figures of each seat close to the
 * camera.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/dice_system.h"
#include "game/ludo/match/scenario_state.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_figure.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/table/board_root.h"
#include "tools/gallery/table/board/open.h"

using enum PawnState;

namespace {

/// A position and the dice of the first roll.
struct StagedMatch {
    const char* name;
    std::vector<Pawn> pawns; ///< id, -, state, progress, captor
    int active_player = 0;
    // A `first` of 0 leaves the roll to chance, and `second` is then ignored.
    int first = 0, second = 0;
    bool is_classic = false;
};

}

// In these rows a captured pawn has progress -1 and names its captor, and a finished one has
// progress 56. The dice are chosen to fit the position: in match_home pawn 0 stands at 51 and 51 +
// 2 + 3 = 56, and in match_end pawn 3 stands at 53 and 53 + 1 + 2 = 56. The ids within a row need
// not be in order.
static const std::vector<StagedMatch> MATCHES{
    {"match_start", {}},
    {"match_classic", {}, 0, 0, 0, true},
    {"match_middle",
        {{0, -1, RING, 20}, {1, -1, RING, 20}, {2, -1, RING, 44}, {4, -1, RING, 3}, {5, -1, HOME_LANE, 52},
            {6, -1, CAPTURED, -1, 0}, {8, -1, RING, 30}, {9, -1, CAPTURED, -1, 0}, {10, -1, RING, 30},
            {11, -1, FINI, 56}, {12, -1, CAPTURED, -1, 1}, {13, -1, RING, 12}, {14, -1, RING, 12}, {15, -1, RING, 12}},
        0, 3, 5},
    {"match_end",
        {{0, -1, FINI, 56}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, HOME_LANE, 53}, {4, -1, FINI, 56},
            {5, -1, FINI, 56}, {6, -1, RING, 47}, {7, -1, HOME_LANE, 54}, {8, -1, FINI, 56}, {9, -1, CAPTURED, -1, 1},
            {10, -1, CAPTURED, -1, 1}, {11, -1, RING, 40}, {12, -1, FINI, 56}, {13, -1, CAPTURED, -1, 0},
            {14, -1, CAPTURED, -1, 0}, {15, -1, CAPTURED, -1, 0}},
        0, 1, 2},
    {"match_capture", {{0, -1, RING, 2}, {9, -1, RING, 33}}, 0, 2, 3},
    {"match_prisons",
        {{4, -1, CAPTURED, -1, 0}, {5, -1, CAPTURED, -1, 0}, {6, -1, CAPTURED, -1, 0}, {8, -1, CAPTURED, -1, 0},
            {9, -1, CAPTURED, -1, 0}, {10, -1, CAPTURED, -1, 0}, {12, -1, CAPTURED, -1, 0}, {0, -1, CAPTURED, -1, 1},
            {1, -1, CAPTURED, -1, 2}, {2, -1, CAPTURED, -1, 2}, {7, -1, CAPTURED, -1, 2}, {13, -1, CAPTURED, -1, 2},
            {3, -1, RING, 46}, {11, -1, RING, 8}},
        0, 6, 3},
    {"match_prison_full",
        {{4, -1, CAPTURED, -1, 0}, {5, -1, CAPTURED, -1, 0}, {6, -1, CAPTURED, -1, 0}, {7, -1, CAPTURED, -1, 0},
            {8, -1, CAPTURED, -1, 0}, {9, -1, CAPTURED, -1, 0}, {10, -1, CAPTURED, -1, 0}, {11, -1, CAPTURED, -1, 0},
            {12, -1, CAPTURED, -1, 0}, {13, -1, CAPTURED, -1, 0}, {14, -1, CAPTURED, -1, 0}, {15, -1, CAPTURED, -1, 0}},
        0, 2, 3},
    {"match_barriers",
        {{0, -1, RING, 2}, {1, -1, RING, 2}, {4, -1, RING, 42}, {8, -1, RING, 33}, {9, -1, RING, 33},
            {13, -1, RING, 21}, {5, -1, RING, 14}, {6, -1, RING, 14}, {14, -1, RING, 41}},
        0, 2, 3},
    {"match_home", {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}}, 0, 2, 3},
};

static std::unique_ptr<Node> _build(const StagedMatch& staged, bool is_from_above)
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    setup.rules = staged.is_classic ? MatchRules::classic() : MatchRules::tamo();
    // An entry without pawns sets no scenario, so match_start and match_classic begin as an
    // ordinary match does.
    if (!staged.pawns.empty())
        service<ScenarioState>().set_pending(staged.pawns, staged.active_player);
    service<SettingsManager>().board_view_mode = is_from_above ? SettingsManager::TOP_DOWN : SettingsManager::IMMERSIVE;
    auto match = std::make_unique<MatchScene>();
    // The node is looked up by name and used without a check, so the dice system must already
    // exist once MatchScene has been constructed.
    if (staged.first)
        match->find<DiceSystem>("DiceSystem")->set_forced_pair(staged.first, staged.second);
    return match;
}

/// Shows the pawns of all seats close up.
static std::unique_ptr<Node> _build_close_up()
{
    auto scene = std::make_unique<Node>();
    auto& board = scene->add<BoardRoot>();
    scene->add<Environment>().set_settings(MatchScene::surroundings());
    for (int seat = 0; seat < 4; seat++)
        for (const float side : {0.f, 1.f}) {
            // The built scene's root must be a Node3D. release() gives up its ownership, and the
            // new pointer passes it to the figure, which in turn goes to the board.
            auto pawn = scenes::build(PawnLooks::SCENES[std::size_t(seat)]);
            auto& figure = static_cast<PawnFigure&>(board.add_child(
                std::make_unique<PawnFigure>(seat, std::unique_ptr<Node3D>(static_cast<Node3D*>(pawn.release())))));
            // The seats stand at x = 0.7 to 1.3 and the two rows at z = 1.3 and 1.5, so the camera
            // below, which looks at x = 1.0 and z = 1.4, aims at the middle of the group.
            figure.set_position({0.7f + 0.2f * float(seat), 0, 1.3f + 0.2f * side});
            // The second row is turned by 3 radians more, nearly half a turn, so each seat's pawn
            // is seen from two opposite sides. The step of 0.4 per seat adds further angles.
            figure.set_heading(3.14f + 0.4f * float(seat) - 0.6f + 3.f * side);
        }
    auto& eye = scene->add<Camera>();
    eye.set_fov(30);
    eye.set_position({1.0f, 0.75f, 2.5f});
    eye.look_at({1.0f, 0.06f, 1.4f});
    return scene;
}

void add_match_gallery()
{
    scenes::add("scenes/test/pawns", _build_close_up);
    // The builders run later and keep a reference to their entry. This works because MATCHES has
    // static storage and is never changed.
    for (const StagedMatch& staged : MATCHES)
        for (const bool is_from_above : {false, true})
            scenes::add(std::string("scenes/test/") + staged.name + (is_from_above ? "_top" : ""),
                [=, &staged] { return _build(staged, is_from_above); });
}
