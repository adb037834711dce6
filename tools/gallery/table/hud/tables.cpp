/*
 * Registers a match scene for each row of SEATINGS. Opening one writes the seats, settings and
 * starting pawns into shared services, then creates the match and forces its first roll. The debug
 * display is separate from these rows: it is attached whenever a match reports that it has
 * settled, whichever scene started it.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/dice_system.h"
#include "game/ludo/match/scenario_state.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "tools/gallery/table/hud/debug_hud.h"
#include "tools/gallery/table/hud/open.h"

using enum PawnState;

namespace {

/// Who plays the seats, and the first roll.
struct Seating {
    const char* name;
    int people = 1, seats = 4;
    bool confirms = false;
    int active_player = 0;
    int first = 3, second = 5;
    bool has_ring = false;
    // The people take consecutive seats from here on: hud_yellow, with 3 and one person, gives
    // seat 3 to a human and seats 0 to 2 to the computer. The last person must still fit within
    // the seats.
    int first_person = 0;
};

}

static constexpr Seating SEATINGS[] = {
    {"hud_one"},
    {"hud_yellow", 1, 4, false, 3, 3, 5, false, 3},
    {"hud_two", 2, 2},
    {"hud_two_other", 2, 2, false, 2},
    {"hud_four", 4},
    {"hud_four_green", 4, 4, false, 1},
    {"hud_four_red", 4, 4, false, 2},
    {"hud_confirm", 1, 4, true},
    {"hud_confirm_table", 4, 4, true},
    {"hud_double_six", 1, 4, false, 0, 6, 6},
    {"hud_stuck", 1, 4, false, 0, 1, 2},
    {"hud_ring", 1, 4, false, 0, 3, 5, true},
};

static std::unique_ptr<Node> _build(const Seating& seating)
{
    auto& setup = service<GameSetup>();
    setup.player_count = seating.seats;
    // Local play needs a person for every seat: 2 of 2 is LOCAL, 1 of 4 is VS_COMPUTER.
    setup.mode = seating.people == seating.seats ? GameSetup::LOCAL : GameSetup::VS_COMPUTER;
    setup.player_types.fill(GameSetup::AI);
    std::fill_n(setup.player_types.begin() + seating.first_person, seating.people, GameSetup::HUMAN);
    setup.rules = MatchRules::tamo();
    service<SettingsManager>().validate_moves_enabled = seating.confirms;
    service<SettingsManager>().pie_menu_enabled = seating.has_ring;
    std::vector<Pawn> pawns{{0, -1, RING, 20}, {1, -1, RING, 20}, {2, -1, RING, 44}, {8, -1, RING, 30},
        {9, -1, CAPTURED, -1, 0}, {10, -1, RING, 31}, {11, -1, FINI, 56}};
    // With two seats, only pawns 0 to 2 and 8 to 11 are placed.
    if (seating.seats == 4)
        pawns.insert(
            pawns.end(), {{4, -1, RING, 3}, {5, -1, HOME_LANE, 52}, {12, -1, CAPTURED, -1, 1}, {13, -1, RING, 12}});
    if (seating.first < 3) // such a roll lets no pawn leave its yard
        pawns.clear();
    service<ScenarioState>().set_pending(pawns, seating.active_player);
    auto match = std::make_unique<MatchScene>();
    // Set before the match is returned and shown, so that it already applies to the first roll.
    match->find<DiceSystem>("DiceSystem")->set_forced_pair(seating.first, seating.second);
    return match;
}

static void _add_debug_hud(MatchScene& match)
{
    match.interface_layer().add<HUD>().setup(match.board_manager(), match.dice());
}

void open_gallery_hud(Tree& tree)
{
    tree.input().bind("toggle_debug_hud", Key::F3);
    service<MatchOpening>().settled.connect(_add_debug_hud);
    add_online_gallery();
    // The captured reference outlives the loop because it leads into the static SEATINGS.
    for (const Seating& seating : SEATINGS)
        scenes::add(std::string("scenes/test/") + seating.name, [&seating] { return _build(seating); });
}
