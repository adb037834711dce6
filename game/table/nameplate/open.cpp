/*
 * Goes through the shared catalog and adds a picture, whose path comes from the item's id, for
 * each badge or signature except empty choices.
 */
#include "game/table/nameplate/open.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/shared/goods/looks.h"

void open_nameplate(Tree&)
{
    using enum CosmeticItemDefinition::Category;
    for (const CosmeticItemDefinition& item : CustomizationCatalog::shared().all())
        if ((item.category == BADGE || item.category == SIGNATURE) && !item.is_empty_choice())
            IconCatalog::add_picture(item.id, "pictures/nameplate/" + item.id + ".png");
}
