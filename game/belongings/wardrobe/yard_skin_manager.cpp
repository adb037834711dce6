/*
 * Keeps the yard overlays on the board in step with the equipped looks. A prepared match hands
 * over its board and shows every active seat without an effect; later changes go through
 * `_swap_seat_yard()`, which adds the effect and emits the signal. `_shown` holds the last id by
 * seat, even while there is no board to draw on.
 */
#include "game/belongings/wardrobe/yard_skin_manager.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/looks/yard_toy.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/effects/skin_swap_fx.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"

static constexpr char PLACE[] = "yard";

void YardSkinManager::ready()
{
    auto& customization = service<PlayerCustomizationManager>();
    customization.equipped_changed.connect(
        this, [this, &customization](const std::string& place, const std::string& id) {
            // A negative seat must stop here, because `_shown` is indexed by it.
            if (const int seat = customization.local_cosmetic_seat(); place == PLACE && seat >= 0)
                _swap_seat_yard(seat, id);
        });
    service<MatchOpening>().prepared.connect(this, &YardSkinManager::_show_all);
    service<GameEvents>().net_loadout_changed.connect(this, &YardSkinManager::_on_loadout_changed);
}

void YardSkinManager::_show_all(MatchScene& match)
{
    _board = match.board_manager();
    for (const int seat : service<GameSetup>().get_active_players())
        _show(seat, service<PlayerCustomizationManager>().get_id_for_seat(PLACE, seat));
}

void YardSkinManager::_show(int seat, const std::string& id)
{
    _shown[std::size_t(seat)] = id;
    if (_board)
        _board->set_yard_overlay(seat, drawn_yard(id, seat));
}

void YardSkinManager::_swap_seat_yard(int seat, const std::string& id)
{
    constexpr float HEIGHT = 0.1f, SCALE = 3;
    _show(seat, id);
    if (_board)
        SkinSwapFx::play_at(_board.get(), _board->seat_world_position(seat) + Vec3(0, HEIGHT, 0),
            PlayerPalette::shared().main(seat), SCALE);
    seat_skin_changed.emit(seat, id);
}

/// The server decides, even about the player's own yard.
void YardSkinManager::_on_loadout_changed(int seat, const std::string&, const std::string& yard)
{
    // An id that is already shown ends here, so a repeated loadout plays no second effect.
    if (yard == _shown[std::size_t(seat)])
        return;
    auto& customization = service<PlayerCustomizationManager>();
    // For the local seat a successful `equip()` leaves the swap to the `equipped_changed` handler.
    // Other seats, and a refused `equip()`, are swapped directly.
    if (seat != customization.local_cosmetic_seat() || !customization.equip(PLACE, yard))
        _swap_seat_yard(seat, yard);
}
