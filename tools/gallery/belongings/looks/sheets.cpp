/*
 * Registers scenes that show looks without a match: one sheet for each kind with all its drawn
 * looks side by side, and a close-up of each look from four sides. Each sheet exists three times,
 * and two of these recolour the pictures pixel by pixel to show whether looks can be told apart
 * without colours or without red and green. The nodes are built only when a scene is opened.
 */
#include "tools/gallery/belongings/looks/sheets.h"
#include "engine/scene/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/picture.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/belongings/looks/cosmetic_preview.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/shared/goods/shop_item_definition.h"
#include <glm/mat3x3.hpp>
#include <glm/trigonometric.hpp>

namespace {

enum class Eyes { ALL_COLORS, GREY, NO_RED_GREEN };

struct Kind {
    std::string_view name;
    std::string_view beginning; ///< how the ids of these looks begin
    int seats; ///< how many seats' versions are shown
    // The edge of a picture in the layout; it is drawn with twice as many pixels.
    float side;
};

}

// The scenes refer to these entries for as long as they are registered, so the table must stay
// static.
static constexpr Kind KINDS[] = {{"skins", "skin_", 4, 92}, {"dice", "die_", 1, 150}, {"yards", "yard_", 1, 244},
    {"captures", "capture_", 1, 200}, {"victories", "victory_", 1, 200}};

/// Returns the matrix that converts linear colours to what these eyes see.
static glm::mat3 _vision(Eyes eyes)
{
    // The weights add up to 1, so white stays white and greys keep their brightness.
    const Vec3 grey(0.2126f, 0.7152f, 0.0722f);
    if (eyes == Eyes::GREY)
        return glm::transpose(glm::mat3(grey, grey, grey));
    // The numbers are written row by row, but glm fills columns, hence the transpose. Each row
    // adds up to 1, so greys stay grey.
    return glm::transpose(
        glm::mat3(0.367f, 0.861f, -0.228f, 0.280f, 0.673f, 0.047f, -0.012f, 0.043f, 0.969f)); // without green cones
}

static Image _seen_with(Eyes eyes, Image image)
{
    const glm::mat3 vision = _vision(eyes);
    // Four bytes make a pixel, and the fourth, its opacity, is left alone. With ALL_COLORS the
    // loop does not run at all.
    for (std::size_t i = 0; i < image.pixels.size() && eyes != Eyes::ALL_COLORS; i += 4) {
        const Vec3 shown = Vec3(image.pixels[i], image.pixels[i + 1], image.pixels[i + 2]) / 255.f;
        // Squaring and the square root stand in for the conversion to linear light and back. Pure
        // red in grey becomes sqrt(0.2126) * 255, cut to 117. The clamp is needed because negative
        // weights can push a channel below 0, where the root is not a number.
        const Vec3 color = glm::sqrt(glm::clamp(vision * (shown * shown), 0.f, 1.f)) * 255.f;
        for (int channel = 0; channel < 3; channel++)
            image.pixels[i + std::size_t(channel)] = std::uint8_t(color[channel]);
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
            // Drawn at double size, such as 184 pixels for a side of 92, so that it stays sharp on
            // dense screens; the mipmaps smooth it when it is shown smaller.
            const Image image = draw_look(good->id, seat, int(2 * kind.side));
            if (image.is_empty())
                continue;
            row.add<Picture>(std::make_shared<Texture>(_seen_with(eyes, image), TextureOptions{.has_mipmaps = true}))
                .set_minimum_size(Vec2(kind.side));
        }
        column.add<Label>(good->display_name, "Caption").set_horizontal(Align::CENTER);
    }
    return sheet;
}

/// Shows the look from four sides, as large as in a preview.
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
        // Both payloads are used without a test, so only ids that have one may come here;
        // add_sheets sees to that.
        preview.show_look(
            id.starts_with("die_") ? *CosmeticPreviewPayload::for_die(id) : *CosmeticPreviewPayload::for_item(id), side,
            0);
        // The four previews are turned by 0, 90, 180 and 270 degrees.
        preview.stage().mount().set_rotation({0, glm::radians(90.f * float(side)), 0});
    }
    return sheet;
}

void add_sheets()
{
    // Dice are let through by their id, because their payload comes from for_die instead of
    // for_item.
    for (const Good* good : all_goods())
        if (good->is_drawn && (CosmeticPreviewPayload::for_item(good->id) || good->id.starts_with("die_")))
            scenes::add("scenes/looks/near/" + good->id, [id = good->id] { return _build_close_up(id); });
    // Five kinds with three endings give fifteen scenes, such as "scenes/looks/dice_grey".
    for (const Kind& kind : KINDS)
        for (const auto& [eyes, ending] :
            {std::pair(Eyes::ALL_COLORS, ""), {Eyes::GREY, "_grey"}, {Eyes::NO_RED_GREEN, "_blind"}})
            scenes::add(fmt::format("scenes/looks/{}{}", kind.name, ending),
                [&kind, eyes] { return _build_sheet(kind, eyes); });
}
