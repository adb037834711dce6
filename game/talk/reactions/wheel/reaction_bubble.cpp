/*
 * Shows short notes over a layer of controls and lets them remove themselves. The two static
 * functions build a bubble, measure it and pass a wished corner to _place_at, which adjusts it to
 * the layer. They then start _fade_out, which frees the bubble at its end, so a reference to one
 * must not be kept longer than that.
 */
#include "game/talk/reactions/wheel/reaction_bubble.h"
#include "engine/base/text.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"
#include "game/talk/reactions/wheel/reaction_cell.h"

static constexpr float FROM_EDGE = 4;

ReactionBubble::ReactionBubble(Color edge)
{
    set_pointer_mode(PointerMode::IGNORE);
    StyleBox box = StyleBox::flat(Color{0.07f, 0.08f, 0.12f, 0.94f}, 14);
    box.border = Sides::all(2);
    box.border_color = edge;
    box.margin = Sides::both(10, 6);
    override_theme("panel", box);
}

// The width is capped first and the height taken for that width, as wrapped text gets taller when
// it is narrower. On a layer 400 wide, a bubble of 500 shrinks to 392 and lands at x = 4. The
// inner max keeps the upper limit from falling below the lower one.
void ReactionBubble::_place_at(Vec2 corner, Vec2 screen)
{
    const float width = std::min(natural_width(), screen.x - 2 * FROM_EDGE);
    const Vec2 size{width, height_for(width)};
    corner = glm::clamp(corner, Vec2(FROM_EDGE), glm::max(screen - size - FROM_EDGE, Vec2(FROM_EDGE)));
    place(anchors::TOP_LEFT, {corner.x, corner.y, corner.x + size.x, corner.y + size.y});
}

Task<> ReactionBubble::_fade_out(double shown_seconds, double fade_seconds)
{
    co_await seconds(shown_seconds);
    co_await tween(*this).opacity(0).over(Motion::dur(fade_seconds));
    queue_free();
}

void ReactionBubble::say(Control& layer, const Reaction& reaction, int seat, const Rect& plate)
{
    constexpr float EMOJI = 32, SMALL = 0.6f;
    const bool speaks = reaction.kind == Reaction::PHRASE;
    // This comes before the old bubble is looked up, so a reaction with nothing to show leaves the
    // previous one alone.
    if (plate.is_empty() || (speaks ? trimmed(reaction.label).empty() : !reaction.icon))
        return;
    const std::string name = fmt::format("Said{}", seat);
    if (auto* last = layer.find<ReactionBubble>(name))
        last->queue_free();
    auto& bubble = layer.add<ReactionBubble>(PlayerPalette::shared().main(seat));
    bubble.set_name(name);
    if (speaks)
        bubble.add<Label>(reaction.label, "RowTitle");
    else
        bubble.add<GlyphBox>("", EMOJI).set_icon(reaction.icon);
    const float width = bubble.natural_width(), height = bubble.height_for(width);
    // With a plate at y = 100 and a height of 40 this gives 56, so the bubble goes above. At y =
    // 30 it gives -14, so it goes below.
    const float above = plate.position.y - FROM_EDGE - height;
    bubble._place_at(
        {plate.center().x - width / 2, above >= FROM_EDGE ? above : plate.end().y + FROM_EDGE}, layer.size());
    if (!Motion::reduced())
        bubble.set_scale(SMALL);
    tween(bubble).scale(1).over(Motion::dur(0.18)).curve(BACK_OUT);
    bubble._fade_out(0.18 + 1.6, 0.35);
}

ReactionBubble& ReactionBubble::explain(Control& layer, const std::string& text, const Rect& button)
{
    constexpr float BESIDE = 8;
    auto& bubble = layer.add<ReactionBubble>(ReactionLook::color_of(Reaction::THROW));
    auto& label = bubble.add<Label>(text, "Caption");
    label.set_translated(false);
    label.set_wrap(true);
    const float height = bubble.height_for(bubble.natural_width());
    bubble._place_at({button.end().x + BESIDE, button.center().y - height / 2}, layer.size());
    bubble._fade_out(1.8, 0.3);
    return bubble;
}
