/*
 * Finds a good by its id in the catalogs and gathers what a preview needs to know about it. The
 * kind follows from the catalog that has the id, and for emotes the category refines both the
 * label and the choice of showing a pawn.
 */
#include "game/shared/goods/cosmetic_preview_payload.h"
#include "engine/base/translation.h"
#include "game/shared/goods/shop_item_definition.h"

std::optional<CosmeticPreviewPayload> CosmeticPreviewPayload::for_item(std::string_view id)
{
    // The first catalog with the id wins, so an id used in several would be shown as a yard before
    // an emote, and as an emote before a skin.
    if (const auto* yard = YardSkinCatalog::shared().find(id))
        return CosmeticPreviewPayload{YARD, yard->id, yard->display_name};
    if (const auto* emote = EmoteCatalog::shared().find(id))
        return CosmeticPreviewPayload{EMOTE, emote->id, emote->display_name, emote->category};
    const auto* item = ShopCatalog::shared().find(id);
    // Shop items of other categories give nothing, just like an unknown id, so is_previewable is
    // false for them.
    if (item && item->category == ShopItemDefinition::Category::SKIN)
        return CosmeticPreviewPayload{SKIN, item->id, item->display_name};
    return {};
}

std::optional<CosmeticPreviewPayload> CosmeticPreviewPayload::for_die(std::string_view id)
{
    if (const auto* die = DiceCatalog::shared().find(id))
        return CosmeticPreviewPayload{DICE, die->id, die->display_name};
    return {};
}

bool CosmeticPreviewPayload::shows_pawn() const
{
    // The kind is tested first because emote_category has a value for other kinds too, which means
    // nothing there.
    return kind != EMOTE || emote_category != EmoteDefinition::Category::CAPTURE;
}

std::string CosmeticPreviewPayload::kind_label() const
{
    switch (kind) {
    case YARD:
        return tr("Skin de yard");
    case DICE:
        return tr("Skin de dés");
    case SKIN:
        return tr("Skin de pion");
    // Emotes have no single label: they leave this switch and get one by their category below.
    case EMOTE:
        break;
    }
    switch (emote_category) {
    case EmoteDefinition::Category::CAPTURE:
        return tr("Émote de capture");
    case EmoteDefinition::Category::VICTORY:
        return tr("Émote de victoire");
    case EmoteDefinition::Category::TURN_START_TAUNT:
        return tr("Émote de provocation");
    }
    // Only reached if the category has none of the values above.
    return "";
}
