/*
 * Reads the item definitions from the game's resources, finds them by id and draws one at random
 * by weight. The shared catalog is built on first use and then stays unchanged, so pointers to its
 * definitions remain valid.
 */
#include "game/ludo/arsenal_rules/item_catalog.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/files/assets.h"

std::string ItemDefinition::action_hint() const
{
    return target_kind == TargetKind::CELL ? tr("Choisis une case de l'anneau.")
        : target_kind == TargetKind::PAWN  ? tr("Choisis un de tes pions.")
                                           : tr("Effet immédiat.");
}

void ItemDefinition::read(Record& from)
{
    from.field("display_name", display_name);
    from.field("description", description);
    from.field("category", category, {"offensive", "mobility", "defense", "utility"});
    from.field("icon_key", icon_key);
    from.field("target_kind", target_kind, {"none", "pawn", "cell"});
    from.field("use_window", use_window, {"any_time", "after_roll"});
    from.field("factor", factor, 1, 6);
    from.field("drop_weight", drop_weight);
    from.field("accent", accent);
}

const ItemCatalog& ItemCatalog::shared()
{
    static const ItemCatalog catalog([] {
        std::vector<ItemDefinition> items;
        for (const std::string_view name : std::span(ITEM_NAMES).subspan(1)) {
            const std::string path = fmt::format("resources/arsenal_rules/items/{}", name);
            // An item without a file is only logged. The game goes on, but `get_def` returns null
            // for it and it can't be drawn.
            if (assets::exists(path + ".cfg"))
                items.emplace_back(load_record<ItemDefinition>(path)).id = item_named(name);
            else
                log_error("ItemCatalog : définition introuvable « {} ».", path);
        }
        return items;
    }());
    return catalog;
}

const ItemDefinition* ItemCatalog::get_def(ItemId item) const
{
    const auto found = std::ranges::find(_items, item, &ItemDefinition::id);
    return item == ItemId::NONE || found == _items.end() ? nullptr : &*found;
}

ItemId ItemCatalog::item_id_for_unit(double unit) const
{
    double total = 0;
    for (const ItemDefinition& item : _items)
        total += std::max(item.drop_weight, 0.0);
    // With weights 1 and 3 the total is 4. A unit of 0.5 gives a roll of 2, which the first item
    // lowers to 1 and the second to -2, so the second is drawn.
    double roll = unit * total;
    ItemId last = ItemId::NONE;
    for (const ItemDefinition& item : _items)
        if (item.drop_weight > 0) {
            last = item.id;
            roll -= item.drop_weight;
            if (roll < 0)
                break;
        }
    // If `unit` is 1 or rounding keeps the roll from going below 0, this is the last item with a
    // positive weight. It is NONE if there is no such item.
    return last;
}
