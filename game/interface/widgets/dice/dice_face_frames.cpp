/*
 * Loads the frames of a die's roll from a sheet and its layout, and keeps them for the rest of the
 * run. `get_frames` loads a value on first request through `_load`, which reads both files and
 * passes them to `cut`. `cut` checks the layout against the image and turns each frame into an
 * icon that paints its part of one shared texture. Any fault is logged and gives an empty list,
 * for which callers need a drawing of their own.
 */
#include "game/interface/widgets/dice/dice_face_frames.h"
#include "engine/base/log.h"
#include "engine/files/assets.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/ui/draw/canvas.h"

/// Returns what is wrong with a sheet, or "" if it is valid.
static std::string _fault_of(const Image& sheet, const Json& layout, std::string_view name)
{
    // The order of the checks matters: keys are looked up only in an object, and numbers are read
    // only after their type is known.
    if (!layout.is_object())
        return fmt::format("JSON invalide (pas un objet) : {}.json", name);
    for (const char* key :
        {"frame_count", "columns", "rows", "frame_width", "frame_height", "sheet_width", "sheet_height"})
        if (const auto found = layout.find(key); found == layout.end() || !found->is_number())
            return fmt::format("clé '{}' manquante ou non numérique dans {}.json", key, name);
    if (sheet.is_empty())
        return fmt::format("texture introuvable ou invalide : {}.png", name);
    const auto number = [&layout](std::string_view key) { return int_in(layout, key); };
    if (number("sheet_width") != sheet.width || number("sheet_height") != sheet.height)
        return fmt::format("taille de {}.png ({}x{}) ne correspond pas à sheet_width/height du JSON ({}x{})", name,
            sheet.width, sheet.height, number("sheet_width"), number("sheet_height"));
    const auto fits = [&](std::string_view count, std::string_view side, int sheet_side) {
        // Divides rather than multiplies, so huge numbers can't overflow, and tests the side
        // first, so it never divides by zero. With frames 100 wide, a sheet of 512 holds 512 / 100
        // = 5 columns, not 6.
        return number(count) > 0 && number(side) > 0 && number(count) <= sheet_side / number(side);
    };
    if (number("frame_count") <= 0 || !fits("columns", "frame_width", sheet.width)
        || !fits("rows", "frame_height", sheet.height))
        return fmt::format("métadonnées incohérentes dans {}.json", name);
    // The last row may be incomplete: a grid of 5 × 4 accepts 18 frames but not 21.
    if (const auto grid = number("columns") * number("rows"); number("frame_count") > grid)
        return fmt::format(
            "frame_count ({}) dépasse la grille columns*rows ({}) dans {}.json", number("frame_count"), grid, name);
    return "";
}

std::vector<Icon> DiceFaceFrames::cut(const Image& sheet, const Json& layout, std::string_view name)
{
    if (const std::string fault = _fault_of(sheet, layout, name); !fault.empty()) {
        log_error("DiceFaceFrames: {}", fault);
        return {};
    }
    const auto texture = std::make_shared<Texture>(sheet, TextureOptions{.has_mipmaps = true});
    const Vec2 size(int_in(layout, "frame_width"), int_in(layout, "frame_height"));
    const auto columns = int_in(layout, "columns");
    std::vector<Icon> frames;
    for (int i = 0; i < int_in(layout, "frame_count"); i++) {
        // Frame 7 in a sheet of 5 columns is in column 2 of row 1, both counted from 0.
        const Rect place{size * Vec2(i % columns, i / columns), size};
        // Each icon holds its own reference to the texture, which lives as long as any of them.
        frames.push_back({.paint = [=](Canvas& canvas, const Rect& rect, Color color) {
            canvas.picture(texture, rect, color, place);
        }});
    }
    return frames;
}

static std::vector<Icon> _load(const std::string& name)
{
    const auto read = [&name](const char* ending) {
        return assets::exists(name + ending) ? assets::read(name + ending) : std::nullopt;
    };
    const auto picture = read(".png"), layout = read(".json");
    if (!picture && !layout)
        return {}; // the game draws this side itself
    if (!layout) {
        log_error("DiceFaceFrames: fichier JSON introuvable : {}.json", name);
        return {};
    }
    // If one part is missing or unreadable, an empty one takes its place, and `cut` reports the
    // fault.
    return DiceFaceFrames::cut(decode_image(picture.value_or("")), parse_json(*layout).value_or(Json()), name);
}

const std::vector<Icon>& DiceFaceFrames::get_frames(int value)
{
    // An empty optional means "not loaded yet", and an empty list means "no frames". A missing or
    // faulty sheet is therefore read and logged only once.
    static std::array<std::optional<std::vector<Icon>>, 6> cache;
    static const std::vector<Icon> NONE;
    if (value < 1 || value > 6) {
        log_error_once("DiceFaceFrames.get_frames: valeur de dé invalide ({}), attendu 1..6", value);
        return NONE;
    }
    auto& frames = cache[std::size_t(value - 1)];
    if (!frames)
        frames = _load(fmt::format("dice/dice_face_{}", value));
    return *frames;
}
