/*
 * Draws one look of the wardrobe with its name, a tick if it is worn and a lock if it isn't owned.
 * The constructor settles what depends on the entry, lock included, so a cell must be rebuilt when
 * ownership changes. `show_state` sets the tick and the box, and has to be called once after
 * construction, since the constructor sets neither.
 */
#include "game/belongings/wardrobe/collection_cell.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/nameplate/rarity_frame.h"

static void _draw_tick(Canvas& canvas)
{
    canvas.disc({9, 9}, 9, Tokens::color("accent_success"));
    IconCatalog::get_icon("check").draw(canvas, {Vec2(2), Vec2(14)}, Color::hex("#1A1638"));
}

/// The plain pawn and the bare yard are shown as an icon.
static Control& _add_picture(Node& cell, std::string_view place, const std::string& id, int seat)
{
    if (!id.empty())
        return cell.add<LookPicture>(id, seat);
    auto& icon = cell.add<GlyphBox>(place == "yard" ? "home" : "pawn", 56.f);
    icon.set_tint(PlayerPalette::shared().main(seat).lightened(0.28f));
    return icon;
}

CollectionCell::CollectionCell(std::string_view place, const CollectionEntry& entry, int seat)
    : _id(entry.id),
      _seat(seat),
      _rarity(entry.rarity),
      _picture(_add_picture(*this, place, entry.id, seat)),
      _name(add<Label>(entry.short_name(), "Caption")),
      _worn(add<Drawn>(_draw_tick))
{
    constexpr float NAME_HEIGHT = 24;
    set_mark("no_juice");
    set_tooltip(entry.display_name);
    for (Control* part : std::initializer_list<Control*>{&_picture, &_name, &_worn})
        part->set_floating(true);
    // The picture ends 26 above the lower edge and the name begins at 24, which leaves a gap of 2.
    _picture.place(anchors::FULL, {8, 8, -8, -NAME_HEIGHT - 2});
    _name.place(anchors::BOTTOM_WIDE, {4, -NAME_HEIGHT, -4, -2});
    // `short_name` has already translated the text.
    _name.set_translated(false);
    _name.set_cut(true);
    _name.set_text_align(HorizontalAlign::CENTER);
    // 18 by 18, to fit the disc of radius 9 in `_draw_tick`.
    _worn.place(anchors::TOP_LEFT, {5, 5, 23, 23});
    if (entry.is_owned)
        return;
    _picture.set_tint({0.45f, 0.45f, 0.5f, 0.75f});
    _name.set_opacity(0.6f);
    auto& lock = add<GlyphBox>("lock", 18.f);
    lock.set_floating(true);
    lock.place(anchors::TOP_RIGHT, {-23, 5, -5, 23});
}

void CollectionCell::set_ratio(float ratio)
{
    // `exchange` stores the new ratio and returns the old one, so the layout is redone only after
    // a real change. At a width of 100, a ratio of 1.18 gives a height of 118.
    if (std::exchange(_ratio, ratio) != ratio)
        content_changed();
}

void CollectionCell::show_state(bool is_selected, bool is_worn)
{
    _worn.set_visible(is_worn);
    const Color main = PlayerPalette::shared().main(_seat);
    StyleBox box = StyleBox::flat(is_selected ? main.with_alpha(0.18f) : Color().with_alpha(0.05f), 12);
    // Rarity 0 counts as a rarity; only -1 gives the thin, neutral border. The colour of the
    // selection wins over that of the rarity.
    box.border = Sides::all(is_selected || _rarity >= 0 ? 2 : 1);
    box.border_color = is_selected ? main
        : _rarity >= 0             ? rarity_color(_rarity).with_alpha(0.55f)
                                   : Color().with_alpha(0.14f);
    // The same box for each state, so that hovering or pressing doesn't hide the selection.
    for (const char* state : {"normal", "hover", "pressed", "disabled"})
        override_theme(state, box);
}
