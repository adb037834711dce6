/*
 * Adds an emoji as text drawn at a fixed 96 pixels and scaled to its world height, so a height of
 * 0.48 gives 0.005 units per pixel.
 */
#include "game/table/board/effects/emoji3d.h"

Text3D& add_emoji(Node& parent, std::string_view name, const std::string& emoji, float height, int priority)
{
    constexpr float PIXELS = 96;
    auto& sign = parent.add<Text3D>();
    sign.set_name(std::string(name));
    sign.set_writing({.text = emoji, .font_size = PIXELS});
    // Changes to this copy take effect only through set_picture.
    auto picture = sign.picture();
    picture.pixel_size = height / PIXELS;
    picture.facing = Facing::CAMERA;
    picture.is_seen_through_walls = true;
    picture.priority = priority;
    sign.set_picture(picture);
    return sign;
}
