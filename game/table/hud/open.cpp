/*
 * Binds two keys and hooks the display into the opening of a match. When a match is entered, the
 * layer gets its controls; when it begins, they are looked up by name and given the match's
 * managers and camera. The two steps share nothing but the layer.
 */
#include "game/table/hud/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/hud/player_hud.h"
#include "game/table/hud/seats/seat_reveal_modal.h"
#include "game/table/hud/turn/turn_keys.h"

static void _add_hud(MatchScene& match)
{
    Layer& layer = match.interface_layer();
    layer.add<PlayerHUD>().add<TurnKeys>();
    layer.add<SeatRevealModal>();
}

static void _begin(MatchScene& match)
{
    // The name must match the one that `PlayerHUD` sets in its constructor, otherwise the display
    // stays hidden and without managers.
    if (auto* hud = match.interface_layer().find<PlayerHUD>("PlayerHUD"))
        hud->setup(service<TurnManager>(), match.board_manager(), &match.camera());
    const auto& setup = service<GameSetup>();
    auto* reveal = match.interface_layer().find<SeatRevealModal>("SeatRevealModal");
    // Players who return to a match know their colour, and may only have seconds left.
    if (reveal && setup.mode == GameSetup::ONLINE && !setup.has_come_late)
        reveal->open(setup.local_seat);
}

void open_hud(Tree& tree)
{
    tree.input().bind("toggle_history_panel", Key::H);
    tree.input().bind("next_pawn", Key::P);
    auto& opening = service<MatchOpening>();
    opening.entered.connect(_add_hud);
    opening.begun.connect(_begin);
}
