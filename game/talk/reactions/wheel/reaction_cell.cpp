/*
 * Gives each kind of reaction its colour and outline, and builds the square button that shows one
 * reaction. The cell keeps only the kind and the side, from which set_marked derives its boxes
 * again for each mark. Choosing is left to the owner, which connects to the button's signal.
 */
#include "game/talk/reactions/wheel/reaction_cell.h"
#include "engine/base/translation.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/motion/button_juice.h"

Color ReactionLook::color_of(Reaction::Kind kind)
{
    switch (kind) {
    case Reaction::STICKER:
        return {1, 0.45f, 0.4f};
    case Reaction::THROW:
        return {0.55f, 0.9f, 0.36f};
    case Reaction::ANIM:
        return {0.78f, 0.55f, 1};
    default:
        return {0.46f, 0.72f, 1};
    }
}

// The fixed radii scale with the side, while the leaf alternates large and small corners. At a
// side of 52, a leaf gets 23 and 3, and a sticker gets 26, which makes a circle.
StyleBox ReactionLook::box_of(Reaction::Kind kind, float side)
{
    constexpr float WHOLE = 60; // the size for which the radii are given
    const float scale = side / WHOLE;
    StyleBox box = StyleBox::flat(Color::hex("#1A2668"));
    box.border = Sides::all(2);
    box.border_color = color_of(kind);
    if (kind == Reaction::ANIM)
        box.radii = {std::round(0.45f * side), std::round(4 * scale), std::round(0.45f * side), std::round(4 * scale)};
    else
        box.round(kind == Reaction::STICKER ? side / 2 : scale * (kind == Reaction::THROW ? 6 : 16));
    return box;
}

ReactionCell::ReactionCell(const Reaction& reaction, float side, bool is_usable) : _kind(reaction.kind), _side(side)
{
    constexpr float PICTURE = 0.78f, BESIDE_TEXT = 0.38f, TEXT = 10;
    set_mark(ButtonJuice::META_NO_JUICE);
    set_focus_mode(FocusMode::NONE);
    set_minimum_size(Vec2(side));
    set_tooltip(filled("%s · %s", tr(reaction.label), tr(reaction.kind_name())));
    // Only the opacity depends on is_usable, so whoever handles the press must check again whether
    // the reaction can be used.
    set_opacity(is_usable ? 1 : FADED);

    const bool speaks = reaction.kind == Reaction::PHRASE;
    const float picture = std::round(side * (speaks ? BESIDE_TEXT : PICTURE));
    const float top = speaks ? 3 : (side - picture) / 2;
    auto& sign = add<GlyphBox>("", picture);
    sign.set_icon(reaction.icon);
    sign.set_floating(true);
    sign.place(anchors::TOP, {-picture / 2, top, picture / 2, top + picture});
    if (speaks) {
        auto& text = add<Label>(reaction.label, "Caption");
        text.set_floating(true);
        // The offsets count from the bottom edge. For a side of 52 the picture is 20 high and
        // starts at 3, so the text starts at -29, which is 23 from the top, right below the
        // picture.
        text.place(anchors::BOTTOM_WIDE, {2, -side + top + picture, -2, -2});
        text.override_theme("text_size", TEXT);
        text.set_text_align(HorizontalAlign::CENTER);
        text.set_wrap(true);
        text.set_cut(true);
    }
    set_marked(NONE);
}

// Both boxes are built anew, so a mark replaces the previous one with nothing to undo. Hover and
// press are gold even without a mark.
void ReactionCell::set_marked(Mark mark)
{
    StyleBox box = ReactionLook::box_of(_kind, _side);
    StyleBox near = box;
    near.border_color = ink::GOLD;
    if (mark == CHANGING)
        near.border = Sides::all(4);
    override_theme("normal", mark == NONE ? box : near);
    override_theme("hover", near);
    override_theme("pressed", near);
}
