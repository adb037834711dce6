/*
 * Stacks an icon over a caption in a centred column and puts a badge on the button itself.
 * `set_side` derives the sizes of both from the side of the tile.
 */
#include "game/home/menus/home/rail_tile.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/part.h"

static Column& _add_column(Button& tile)
{
    auto& column = tile.add<Column>(2);
    column.set_packing(Align::CENTER);
    return column;
}

// Members are initialised in the order of their declaration. `_caption` joins the column that was
// created for `_icon`, so `_icon` must stay declared first.
RailTile::RailTile(std::string icon, std::string caption, std::string tooltip)
    : Button("", "RailTileButton"),
      _icon(add_part<GlyphBox>(_add_column(*this), "Icon", std::move(icon))),
      _caption(add_part<Label>(*_icon.parent(), "CaptionLabel", caption, "Caption")),
      _badge(add_part<NotificationBadge>(*this, "Badge"))
{
    set_focus_mode(FocusMode::NONE);
    set_tooltip(tooltip.empty() ? std::move(caption) : std::move(tooltip));
    _icon.set_horizontal(Align::CENTER);
    _caption.set_horizontal(Align::CENTER);
    set_side(64);
}

void RailTile::set_side(float side)
{
    _icon.set_side(std::round(side * ICON_RATIO));
    // A side of 64 gives 10.88, rounded to 11. A side of 40 would give 7, which the lower limit
    // raises to 8.
    _caption.override_theme(
        "text_size", std::clamp(std::round(side * CAPTION_RATIO), CAPTION_SIZE_MIN, CAPTION_SIZE_MAX));
}

float RailTile::caption_width() const
{
    return _caption.natural_width();
}

void RailTile::set_caption_shown(bool shown)
{
    _caption.set_visible(shown);
}

void RailTile::set_badge_count(int count)
{
    _badge.set_count(count);
}

void RailTile::set_badge_dot(bool active)
{
    _badge.set_dot(active);
}
