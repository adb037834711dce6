/*
 * Keeps the chosen dice skin in step with the player's customization and puts it on the dice of a
 * match. PlayerCustomizationManager stores the choice under the place "die"; its change signal is
 * passed on with the skin's id. When a match is prepared, its dice get the current skin and follow
 * later changes.
 */
#include "game/belongings/looks/dice_skin_manager.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"

static constexpr char PLACE[] = "die";

void DiceSkinManager::ready()
{
    join_group(CosmeticKeeper::GROUP);
    service<PlayerCustomizationManager>().equipped_changed.connect(this, [this](const std::string& place) {
        if (place == PLACE)
            equipped_changed.emit(get_equipped_id());
    });
    service<MatchOpening>().prepared.connect(this, &DiceSkinManager::_apply_skin);
}

std::vector<const DiceSkinDefinition*> DiceSkinManager::get_owned() const
{
    std::vector<const DiceSkinDefinition*> owned;
    for (const DiceSkinDefinition& skin : DiceCatalog::shared().all())
        if (service<EconomyManager>().owns(skin.id))
            owned.push_back(&skin);
    return owned;
}

std::string DiceSkinManager::get_equipped_id() const
{
    const std::string& id = service<PlayerCustomizationManager>().get_equipped_id(PLACE);
    // The default skin is stored as an empty id: equip turns DEFAULT_ID into "", and this turns it
    // back.
    return id.empty() ? std::string(DEFAULT_ID) : id;
}

const DiceSkinDefinition& DiceSkinManager::get_equipped_definition() const
{
    // Static because the function returns a reference, which would dangle with a local.
    static const DiceSkinDefinition PLAIN; // if the default skin has no record
    const DiceSkinDefinition* skin = DiceCatalog::shared().find(get_equipped_id());
    return skin ? *skin : PLAIN;
}

bool DiceSkinManager::equip(const std::string& id)
{
    return service<PlayerCustomizationManager>().equip(PLACE, id == DEFAULT_ID ? "" : id);
}

void DiceSkinManager::_apply_skin(MatchScene& match)
{
    auto& dice = *match.find<BoardDice3D>("BoardDice3D");
    const auto apply = [this, &dice] { dice.apply_skin(get_equipped_definition()); };
    // Needed as well as the connection, because the signal only reports later changes.
    apply();
    equipped_changed.connect(&dice, apply);
}
