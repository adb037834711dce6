#pragma once
#include "engine/base/random.h"
#include "engine/files/record.h"
#include "game/ludo/arsenal_rules/item_id.h"
#include <span>

/// What the player is told of an item, and when it can be used.
struct ItemDefinition {
    enum class Category { OFFENSIVE, MOBILITY, DEFENSE, UTILITY };
    enum class TargetKind { NONE, PAWN, CELL };
    enum class UseWindow { ANY_TIME, AFTER_ROLL };

    ItemId id = ItemId::NONE;
    std::string display_name; ///< French, like the description
    std::string description;
    Category category = Category::UTILITY; ///< MOBILITY can free a seat that no die can move
    std::string icon_key = "gift";
    TargetKind target_kind = TargetKind::NONE;
    UseWindow use_window = UseWindow::ANY_TIME;
    int factor = 2; ///< by which a turbo multiplies the dice
    double drop_weight = 1; ///< its share in draws; never drawn at 0 or less
    Color accent{1, 1, 1};

    /// What the player does next, in his language.
    std::string action_hint() const;
    void read(Record& from);
};

/// All items, and the draw of one. That of the game is read once.
class ItemCatalog {
public:
    static const ItemCatalog& shared();
    explicit ItemCatalog(std::vector<ItemDefinition> items) : _items(std::move(items)) { }

    std::span<const ItemDefinition> all() const { return _items; }
    /// Nothing for an empty slot or an unknown item.
    const ItemDefinition* get_def(ItemId item) const;
    const ItemDefinition* get_def(std::string_view name) const { return get_def(item_named(name)); }
    bool has_item(std::string_view name) const { return get_def(name) != nullptr; }

    ItemId random_item_id(Random& random) const { return item_id_for_unit(random.unit()); }
    /// The weighted draw for a number from 0 to 1.
    ItemId item_id_for_unit(double unit) const;

private:
    std::vector<ItemDefinition> _items;
};
