/*
 * Registers scenes for judging the drawn looks outside a match. Overview sheets gather all drawn
 * goods of one kind as flat pictures, in full colour, in grey and with red and green merged;
 * close-ups show a single good in 3D from four sides. add_sheets only stores builders, so pictures
 * are drawn when a scene is opened.
 */
#include "tools/gallery/looks/sheets.h"
#include "engine/scene/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/picture.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/goods/shop_item_definition.h"
#include "game/looks/cosmetic_preview.h"
#include "game/looks/look_pictures.h"
#include <glm/trigonometric.hpp>

namespace {

enum class Eyes { ALL_COLORS, GREY, NO_RED_GREEN };

// Describes one overview sheet. The name goes into the scene's path, and the beginning picks the
// goods by their ids.
struct Kind {
    std::string_view name;
    std::string_view beginning; ///< of its ids
    int seats; ///< on how many it is shown
    // Edge of a picture as laid out; it is drawn at twice this many pixels.
    float side;
};

}

static constexpr Kind KINDS[] = {{"skins", "skin_", 4, 92}, {"dice", "die_", 1, 150}, {"yards", "yard_", 1, 244},
    {"captures", "capture_", 1, 200}, {"victories", "victory_", 1, 200}};

static Image _seen_with(Eyes eyes, Image image)
{
    // With ALL_COLORS the loop never runs and the image passes unchanged. The step of 4 skips the
    // alpha byte.
    for (std::size_t i = 0; i < image.pixels.size() && eyes != Eyes::ALL_COLORS; i += 4) {
        const float r = image.pixels[i], g = image.pixels[i + 1], b = image.pixels[i + 2];
        const float grey = 0.299f * r + 0.587f * g + 0.114f * b;
        // Pure red (255, 0, 0) becomes 76 in all channels for GREY, and (159, 178, 0) for
        // NO_RED_GREEN. The weights of each mix add up to 1, so results stay within a byte. All
        // three channels are read before any is overwritten.
        const float yellow = 0.625f * r + 0.375f * g;
        const bool is_grey = eyes == Eyes::GREY;
        image.pixels[i] = std::uint8_t(is_grey ? grey : yellow);
        image.pixels[i + 1] = std::uint8_t(is_grey ? grey : 0.7f * r + 0.3f * g);
        image.pixels[i + 2] = std::uint8_t(is_grey ? grey : 0.3f * g + 0.7f * b);
    }
    return image;
}

static std::unique_ptr<Node> _build_sheet(const Kind& kind, Eyes eyes)
{
    auto sheet = std::make_unique<Control>();
    sheet->place(anchors::FULL);
    sheet->add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = sheet->add<ScrollView>();
    scroll.place(anchors::FULL);
    auto& flow = scroll.add<Margin>(10.f).add<Flow>(Vec2(10, 4));
    for (const Good* good : all_goods()) {
        if (!good->id.starts_with(kind.beginning) || !good->is_drawn)
            continue;
        auto& column = flow.add<Column>(0);
        auto& row = column.add<Row>(0);
        for (int seat = 0; seat < kind.seats; seat++) {
            // A skin with a side of 92 is drawn at 184 pixels and shown at 92, which keeps it
            // sharp on dense screens.
            const Image image = draw_look(good->id, seat, int(2 * kind.side));
            // A seat without a picture is left out, but the good still gets its name below, so a
            // gap stays noticeable.
            if (image.is_empty())
                continue;
            row.add<Picture>(std::make_shared<Texture>(_seen_with(eyes, image), TextureOptions{.has_mipmaps = true}))
                .set_minimum_size(Vec2(kind.side));
        }
        column.add<Label>(good->display_name, "Caption").set_horizontal(Align::CENTER);
    }
    return sheet;
}

/// From four sides, as large as in a preview.
static std::unique_ptr<Node> _build_close_up(const std::string& id)
{
    auto sheet = std::make_unique<Control>();
    sheet->place(anchors::FULL);
    sheet->add<Panel>("Surface0").place(anchors::FULL);
    auto& row = sheet->add<Row>(0);
    row.place(anchors::FULL);
    for (int side = 0; side < 4; side++) {
        auto& preview = row.add<CosmeticPreview>();
        preview.set_horizontal(Align::FILL, 1);
        // Both payloads are dereferenced unchecked. The filter in add_sheets guarantees one for
        // items; dice are told apart by their prefix.
        preview.show_look(
            id.starts_with("die_") ? *CosmeticPreviewPayload::for_die(id) : *CosmeticPreviewPayload::for_item(id), side,
            0);
        // Turns the mount about the vertical axis by 0, 90, 180 and 270 degrees, so the four
        // previews together show the whole object.
        preview.stage().mount().set_rotation({0, glm::radians(90.f * float(side)), 0});
    }
    return sheet;
}

void add_sheets()
{
    // A close-up needs a drawn good with an item payload or a die's id; others appear on the
    // sheets only. The id is copied into the builder.
    for (const Good* good : all_goods())
        if (good->is_drawn && (CosmeticPreviewPayload::for_item(good->id) || good->id.starts_with("die_")))
            scenes::add("scenes/looks/near/" + good->id, [id = good->id] { return _build_close_up(id); });
    // Five kinds with three endings give fifteen scenes, such as "scenes/looks/dice_grey". The
    // builders may keep a reference to kind because KINDS is static.
    for (const Kind& kind : KINDS)
        for (const auto& [eyes, ending] :
            {std::pair(Eyes::ALL_COLORS, ""), {Eyes::GREY, "_grey"}, {Eyes::NO_RED_GREEN, "_blind"}})
            scenes::add(fmt::format("scenes/looks/{}{}", kind.name, ending),
                [&kind, eyes] { return _build_sheet(kind, eyes); });
}
