/*
 * Sets up the wardrobe when the program's services start. MatchWardrobe waits for a match to
 * begin, adds a sheet to its interface layer and passes open and close on to it. Other code
 * reaches it through the Wardrobe interface and needs no knowledge of the sheet.
 */
#include "game/belongings/wardrobe/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/wardrobe/customization_screen.h"
#include "game/belongings/wardrobe/inventory_screen.h"
#include "game/belongings/wardrobe/wardrobe_sheet.h"
#include "game/belongings/wardrobe/yard_skin_manager.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"

namespace {

/// Opens the wardrobe of the current match. Each match has its own sheet.
class MatchWardrobe final : public Node, public Wardrobe {
private:
    void ready() override
    {
        service<MatchOpening>().begun.connect(
            this, [this](MatchScene& match) { _sheet = match.interface_layer().add<WardrobeSheet>(); });
    }
    int seat() const override { return service<PlayerCustomizationManager>().local_cosmetic_seat(); }
    bool is_open() const override { return _sheet && _sheet->is_open(); }
    void open() override
    {
        if (_sheet)
            _sheet->open();
    }
    void close() override
    {
        if (_sheet)
            _sheet->close();
    }

    // Weak, because the sheet belongs to the interface layer of its match. While there is none,
    // open and close do nothing and is_open returns false.
    Weak<WardrobeSheet> _sheet;
};

}

void open_wardrobe(Tree& tree)
{
    tree.start_service<YardSkinManager>();
    // The node is started as a service of its own type first, then provided under the interface
    // that callers ask for.
    tree.provide_service<Wardrobe>(tree.start_service<MatchWardrobe>());
    scenes::add<CustomizationScreen>(CustomizationScreen::SCENE, {.name = "Mon identité"});
    scenes::add<InventoryScreen>(InventoryScreen::SCENE, {.name = "Inventaire", .prefetch = 4});
}
