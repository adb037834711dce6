#pragma once
#include "game/shared/goods/cosmetic_preview_payload.h"

/// One look among those that the player could wear in the same place.
struct CollectionEntry {
    std::string id; ///< "" is the plain pawn or the bare yard
    std::string display_name; ///< French
    bool is_owned = true;
    std::string source; ///< where it can be had, in the player's language
    int rarity = -1; ///< -1 where nobody speaks of one

    /// "Petit car" of "Pions — Petit car".
    std::string short_name() const;
};

/// All there are for a place, "skin", "yard" or "die": what is his first.
std::vector<CollectionEntry> collection_of(std::string_view place);
CosmeticPreviewPayload preview_of(std::string_view place, const CollectionEntry& entry);
