#pragma once
#include "engine/ui/draw/style_box.h"
#include "engine/ui/icon.h"
#include "game/table/nameplate/player_tag_data.h"
#include <optional>

/// How all that a player wears on his plate is drawn; any of it may be missing.
struct PlateLook {
    PlateLook() = default;
    explicit PlateLook(const PlateItems& items);

    std::optional<StyleBox> frame;
    std::shared_ptr<Texture> badge, signature;
    std::string title; ///< in French
    Color glow{0, 0, 0, 0};
};

/// The glow around a plate.
StyleBox plate_glow(Color color);

/// One of these things by its id, as lists show it: a badge alone, a frame or a light around an empty plate, a title in
/// its letters. Nothing when there is nothing to see.
Icon plate_icon(const std::string& id);
