#pragma once
#include "game/shared/goods/looks.h"
#include <optional>

/// What a preview shows, and how it calls it. The room that draws it finds its look by the id.
struct CosmeticPreviewPayload {
    enum Kind { YARD, DICE, SKIN, EMOTE };

    Kind kind = SKIN;
    std::string id;
    std::string display_name; ///< French
    EmoteDefinition::Category emote_category = EmoteDefinition::Category::VICTORY; ///< of an emote
    std::string subtitle, detail; ///< more lines, by whoever shows it

    /// Nothing for what only a name plate shows, for things to throw and for dice, which `for_die` knows.
    static std::optional<CosmeticPreviewPayload> for_item(std::string_view id);
    static std::optional<CosmeticPreviewPayload> for_die(std::string_view id);
    static bool is_previewable(std::string_view id) { return for_item(id).has_value(); }

    /// What a pawn does when it captures is shown without one.
    bool shows_pawn() const;
    /// "Skin de pion".
    std::string kind_label() const;
};
