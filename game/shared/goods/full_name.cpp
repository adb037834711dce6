/*
 * Builds a label from a good's translated kind and name by asking the catalogs in turn which of
 * them knows its id.
 */
#include "game/shared/goods/full_name.h"
#include "engine/base/translation.h"
#include "game/shared/goods/looks.h"

// The first catalog that has the id decides, so the order matters if two share one. An id such as
// "offer_marelle" is in none of those asked here, but its goes_with is set, which makes it a yard;
// whatever is left counts as a skin.
static std::string _kind_of(const Good& good)
{
    using enum CosmeticItemDefinition::Category;
    if (const CosmeticItemDefinition* worn = CustomizationCatalog::shared().find(good.id))
        return worn->category == FRAME ? tr("Cadre")
            : worn->category == BADGE  ? tr("Badge")
            : worn->category == TITLE  ? tr("Titre")
            : worn->category == EFFECT ? tr("Effet")
                                       : tr("Signature");
    if (DiceCatalog::shared().find(good.id))
        return tr("Dés");
    if (StickerCatalog::shared().find(good.id))
        return tr("Sticker");
    if (EmoteCatalog::shared().find(good.id))
        return tr("Émote");
    if (ThrowableCatalog::shared().find(good.id) || AnimatedEmoteCatalog::shared().find(good.id))
        return tr("Réaction");
    // Only the offer of a yard goes with another good: the yard itself.
    return YardSkinCatalog::shared().find(good.id) || !good.goes_with.empty() ? tr("Yard") : tr("Skin");
}

std::string full_name(const Good& good)
{
    return _kind_of(good) + " · " + tr(good.display_name);
}
