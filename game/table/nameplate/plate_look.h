#pragma once
#include "engine/ui/draw/style_box.h"
#include "engine/ui/icon.h"
#include "game/table/nameplate/player_tag_data.h"
#include <optional>

/// The drawings for everything that a player wears on the name plate. Any of them can be missing.
struct PlateLook {
    PlateLook() = default;
    explicit PlateLook(const PlateItems& items);

    std::optional<StyleBox> frame_style;
    std::shared_ptr<Texture> badge, signature;
    std::string title; ///< in French
    Color glow{0, 0, 0, 0};
};

/// The glow around a plate.
StyleBox plate_glow(Color color);

/// The picture of a single item in lists: a badge alone, a frame or a glow around an empty plate, a title as text.
/// Empty if there is nothing to show.
Icon plate_icon(const std::string& id);
