/*
 * Registers a scene for each category and each entry of the classic rule book. Both kinds share
 * one name space, so their ids must differ.
 */
#include "tools/gallery/table/rulebook/open.h"
#include "engine/scene/scenes.h"
#include "game/table/rulebook/rulebook_screen.h"

void open_gallery_rulebook(Tree&)
{
    const auto add = [](const std::string& topic) {
        scenes::add("scenes/test/rulebook/" + topic, [topic] { return std::make_unique<RulebookScreen>(topic); });
    };
    for (const RulebookCategory& category : RulebookCatalog::classic().categories)
        add(category.id);
    for (const RulebookEntry& entry : RulebookCatalog::classic().entries)
        add(entry.id);
}
