#pragma once
#include "engine/base/random.h"
#include "engine/files/record.h"
#include "game/ludo/arsenal_rules/item_id.h"
#include <span>

/// The texts of an item, and how it can be used.
struct ItemDefinition {
    enum class Category { OFFENSIVE, MOBILITY, DEFENSE, UTILITY };
    enum class TargetKind { NONE, PAWN, CELL };
    enum class UseWindow { ANY_TIME, AFTER_ROLL };

    ItemId id = ItemId::NONE;
    std::string display_name; ///< French, like the description
    std::string description;
    Category category = Category::UTILITY; ///< MOBILITY items can help a seat whose dice move no pawn
    std::string icon_key = "gift";
    TargetKind target_kind = TargetKind::NONE;
    UseWindow use_window = UseWindow::ANY_TIME;
    int factor = 2; ///< by which a turbo multiplies the dice
    double drop_weight = 1; ///< share in random draws; items with 0 or less are never drawn
    Color accent{1, 1, 1};

    /// Returns what the player has to do next, translated.
    std::string action_hint() const;
    void read(Record& from);
};

/// A list of items from which one can be drawn. The shared catalog contains the game's items and is read once.
class ItemCatalog {
public:
    static const ItemCatalog& shared();
    explicit ItemCatalog(std::vector<ItemDefinition> items) : _items(std::move(items)) { }

    std::span<const ItemDefinition> all() const { return _items; }
    /// Returns null for an empty slot or an unknown item.
    const ItemDefinition* get_def(ItemId item) const;
    const ItemDefinition* get_def(std::string_view name) const { return get_def(item_named(name)); }
    bool has_item(std::string_view name) const { return get_def(name) != nullptr; }

    ItemId random_item_id(Random& random) const { return item_id_for_unit(random.unit()); }
    /// Returns the item that a random number from 0 to 1 draws, according to the weights.
    ItemId item_id_for_unit(double unit) const;

private:
    std::vector<ItemDefinition> _items;
};
