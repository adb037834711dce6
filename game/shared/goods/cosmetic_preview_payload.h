#pragma once
#include "game/shared/goods/looks.h"
#include <optional>

/// The good that a preview shows, and its texts. The module that draws it finds its look by the id.
struct CosmeticPreviewPayload {
    enum Kind { YARD, DICE, SKIN, EMOTE };

    Kind kind = SKIN;
    std::string id;
    std::string display_name; ///< French
    EmoteDefinition::Category emote_category = EmoteDefinition::Category::VICTORY; ///< only used for an emote
    std::string subtitle, detail; ///< more lines of text, set by the code that shows the preview

    /// Returns nothing unless the item is a yard, an emote or a pawn skin. For dice, use `for_die`.
    static std::optional<CosmeticPreviewPayload> for_item(std::string_view id);
    static std::optional<CosmeticPreviewPayload> for_die(std::string_view id);
    static bool is_previewable(std::string_view id) { return for_item(id).has_value(); }

    /// False for capture emotes, which are shown without a pawn.
    bool shows_pawn() const;
    /// Returns the translated kind, such as "Skin de pion".
    std::string kind_label() const;
};
