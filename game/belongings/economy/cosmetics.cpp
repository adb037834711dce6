/*
 * Answers by id alone whether a good exists, is owned or is worn, and equips it. Nothing is stored
 * here: ownership comes from the economy, and wearing is left to the keeper that accepts the id.
 */
#include "game/belongings/economy/cosmetics.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/shared/goods/good.h"

bool CosmeticGrantService::is_known(const std::string& id)
{
    return find_good(id) != nullptr;
}

bool CosmeticGrantService::is_owned(const std::string& id)
{
    return service<EconomyManager>().owns(id);
}

static CosmeticKeeper* _keeper_of(const std::string& id)
{
    // Nodes that aren't keepers are skipped, and the first keeper that accepts the id is used.
    for (Node* node : Tree::current().group(CosmeticKeeper::GROUP))
        if (auto* keeper = dynamic_cast<CosmeticKeeper*>(node); keeper && keeper->can_equip(id))
            return keeper;
    return nullptr;
}

bool CosmeticEquipService::can_equip(const std::string& id)
{
    return _keeper_of(id) != nullptr;
}

bool CosmeticEquipService::is_equipped(const std::string& id)
{
    const CosmeticKeeper* keeper = _keeper_of(id);
    return keeper && keeper->is_equipped(id);
}

bool CosmeticEquipService::equip(const std::string& id)
{
    CosmeticKeeper* keeper = _keeper_of(id);
    return keeper && keeper->equip(id);
}
