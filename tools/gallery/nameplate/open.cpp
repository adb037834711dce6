/*
 * Adds one scene for each of five categories of cosmetic items. When a scene is built, Plates goes
 * through the shared catalog and adds a column per item: a player's tag that wears it, the icon
 * alone, and its name.
 */
#include "tools/gallery/nameplate/open.h"
#include "engine/scene/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/goods/looks.h"
#include "game/nameplate/plate_look.h"
#include "game/nameplate/player_tag_renderer.h"
#include "game/widgets/kit/drawn.h"

using Category = CosmeticItemDefinition::Category;

static constexpr const char* NAMES[] = {"Awa", "Noé", "LeRoiDuDoubleSix_972", "Inès"};

namespace {

class Plates final : public Control {
public:
    explicit Plates(Category category)
    {
        place(anchors::FULL);
        add<Panel>("Surface0").place(anchors::FULL);
        auto& flow = add<Margin>(Sides::all(24)).add<Flow>(Vec2(28, 26));
        // The chained add() calls return the innermost container, so the margin is reached as the
        // flow's parent. The cast holds because that parent is the Margin just added.
        static_cast<Control*>(flow.parent())->place(anchors::FULL);
        int count = 0;
        for (const auto* item : CustomizationCatalog::shared().by_category(category)) {
            // Skipped items don't raise count, so names and seats follow each other without gaps.
            if (item->is_empty_choice())
                continue;
            // Names and seats repeat after four items: the fifth has count 4 and gets "Awa" and
            // seat 0 again.
            PlayerTagData tag{.name = NAMES[count % 4], .has_own_name = true, .seat = count % 4};
            tag.items[std::size_t(category)] = item->id;
            auto& column = flow.add<Column>(8);
            column.add<PlayerTagRenderer>().set_tag(std::move(tag));
            column.add<Drawn>([icon = plate_icon(item->id)](Canvas& canvas) { icon.draw(canvas, {{}, {150, 96}}, {}); })
                .set_minimum_size({150, 96});
            column.add<Label>(item->display_name, "Caption");
            count++;
        }
    }
};

}

void open_gallery_nameplate(Tree&)
{
    for (const auto& [name, category] : {std::pair("frames", Category::FRAME), {"badges", Category::BADGE},
             {"titles", Category::TITLE}, {"lights", Category::EFFECT}, {"banners", Category::SIGNATURE}})
        scenes::add(
            fmt::format("scenes/test/plates_{}", name), [category] { return std::make_unique<Plates>(category); });
}
