#pragma once
#include "game/shared/goods/cosmetic_preview_payload.h"

/// A look that the player could wear in a certain slot.
struct CollectionEntry {
    std::string id; ///< "" is the plain pawn or the bare yard
    std::string display_name; ///< French
    bool is_owned = true;
    std::string source; ///< where to get it, translated
    int rarity = -1; ///< from `Rarity`, or -1 if none is shown

    /// Returns the part after the dash: "Petit car" for "Pions — Petit car".
    std::string short_name() const;
};

/// Returns all looks for the slot "skin", "yard" or "die", beginning with those that the player owns.
std::vector<CollectionEntry> collection_of(std::string_view place);
/// Returns what a preview needs to show the look. `place` is the slot, as above.
CosmeticPreviewPayload preview_of(std::string_view place, const CollectionEntry& entry);
