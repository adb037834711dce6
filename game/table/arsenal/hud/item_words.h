#pragma once
#include "game/ludo/arsenal_rules/item_catalog.h"

/// What the game says while an item is used; French, as all texts.
struct ItemWords {
    std::string_view guidance; ///< in place of what the turn would ask for
    std::string_view confirm = "OK"; ///< on the button over the chosen target
    std::string_view tap, drag; ///< nothing is aimed at yet
    std::string_view tap_ready, drag_ready; ///< something is
    std::string_view kind; ///< instead of its category's name
    std::string_view tip; ///< the quick way to use it
    std::string_view fine_print = "";
};

/// For an unknown item: no words.
const ItemWords& words_for(ItemId item);
std::string_view kind_of(const ItemDefinition& item);
/// Why something can't be done, in the player's language; a reason that has no words stands as it is.
std::string reason_text(const std::string& reason);
