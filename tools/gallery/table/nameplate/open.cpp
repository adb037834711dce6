/*
 * Registers sheets that show the catalogue's name plate decorations, one per category and one for
 * several together. _build_sheet() walks the catalogue when a scene is opened. Given a single
 * category, it shows each item on a plate and then alone; given several, it shows the items alone.
 */
#include "tools/gallery/table/nameplate/open.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/scene/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/picture.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/shared/goods/looks.h"
#include "game/table/nameplate/plate_look.h"
#include "game/table/nameplate/player_tag_renderer.h"

using Category = CosmeticItemDefinition::Category;

static constexpr const char* NAMES[] = {"Awa", "Noé", "LeRoiDuDoubleSix_972", "Inès"};
// The order matters twice: SHEETS pairs with it by index, so "lights" is EFFECT and "banners" is
// SIGNATURE, and first(4) leaves out TITLE because it comes last.
static constexpr Category KINDS[] = {
    Category::FRAME, Category::BADGE, Category::EFFECT, Category::SIGNATURE, Category::TITLE};

static std::shared_ptr<Texture> _grey(const std::string& badge)
{
    Image image = load_image("pictures/nameplate/" + badge + ".png");
    // Each pixel takes four bytes. The three colours get the same brightness, while the fourth
    // byte stays as it is, which keeps the transparency.
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
        const Color color{image.pixels[i] / 255.f, image.pixels[i + 1] / 255.f, image.pixels[i + 2] / 255.f};
        std::fill_n(&image.pixels[i], 3, std::uint8_t(color.luminance() * 255));
    }
    return std::make_shared<Texture>(image, TextureOptions{.has_mipmaps = true});
}

static void _add_alone(Node& column, const CosmeticItemDefinition& item)
{
    static constexpr Vec2 SIZE(150, 84);
    // The drawing function owns its icon, since it is still called after this function has
    // returned.
    column.add<Drawn>([icon = plate_icon(item.id)](Canvas& canvas) { icon.draw(canvas, {{}, SIZE}, {}); })
        .set_minimum_size(SIZE);
    column.add<Label>(item.display_name, "Caption").set_horizontal(Align::CENTER);
}

static void _add_worn(Node& column, const CosmeticItemDefinition& item, int number)
{
    auto& row = column.add<Row>(10);
    // Names and seats repeat every four items: number 6 gives index 2, so the third name on seat
    // 2.
    PlayerTagData tag{.name = NAMES[number % 4], .has_own_name = true, .seat = number % 4};
    // The plate wears a single item: the object has one entry, from the category's number as text
    // to the item's id.
    tag.items = plate_items(Json{{std::to_string(int(item.category)), item.id}});
    row.add<PlayerTagRenderer>().set_tag(std::move(tag));
    if (item.category == Category::BADGE)
        row.add<Picture>(_grey(item.id)).set_minimum_size(Vec2(20));
}

static std::unique_ptr<Control> _build_sheet(std::span<const Category> kinds)
{
    auto sheet = std::make_unique<Control>();
    sheet->place(anchors::FULL);
    sheet->add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = sheet->add<ScrollView>();
    scroll.place(anchors::FULL);
    const bool is_worn = kinds.size() == 1;
    auto& flow = scroll.add<Margin>(20.f).add<Flow>(is_worn ? Vec2(28, 24) : Vec2(6, 6));
    int count = 0;
    for (const Category kind : kinds)
        for (const auto* item : CustomizationCatalog::shared().by_category(kind)) {
            // Skipped before count++, so that empty choices leave no gap in the cycle of names and
            // seats.
            if (item->is_empty_choice())
                continue;
            auto& column = flow.add<Column>(4);
            if (is_worn)
                _add_worn(column, *item, count++);
            _add_alone(column, *item);
        }
    return sheet;
}

void open_gallery_nameplate(Tree&)
{
    static constexpr const char* SHEETS[] = {"frames", "badges", "lights", "banners", "titles"};
    for (int i = 0; i < 5; i++)
        scenes::add(fmt::format("scenes/looks/{}", SHEETS[i]), [i] { return _build_sheet(std::span(&KINDS[i], 1)); });
    scenes::add("scenes/looks/plates", [] { return _build_sheet(std::span(KINDS).first(4)); });
}
