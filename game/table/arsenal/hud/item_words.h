#pragma once
#include "game/ludo/arsenal_rules/item_catalog.h"

/// The texts for using an item, in French like all texts.
struct ItemWords {
    std::string_view guidance; ///< replaces what the turn would ask for
    std::string_view confirm = "OK"; ///< text of the button that confirms the target
    // What to do next, for players who tap the target and for those who drag the item there
    std::string_view tap, drag; ///< while no target is chosen
    std::string_view tap_ready, drag_ready; ///< once a target is chosen
    std::string_view subtitle; ///< replaces the name of the item's category
    std::string_view tip; ///< the quick way to use it
    std::string_view fine_print = "";
};

/// The texts of an unknown item are empty.
const ItemWords& words_for(ItemId item);
std::string_view subtitle_of(const ItemDefinition& item);
/// Returns why something can't be done, in the player's language. An unknown reason is returned unchanged.
std::string reason_text(const std::string& reason);
