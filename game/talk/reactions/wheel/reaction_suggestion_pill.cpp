/*
 * Shows one suggested reaction beside an anchor, with a line that shrinks as its time runs out.
 * show_for looks up the key, places the pill and notes the time, from which draw_over derives the
 * line on each frame. The pill doesn't hide itself when the time is over; that takes a call to
 * hide_now.
 */
#include "game/talk/reactions/wheel/reaction_suggestion_pill.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/talk/reactions/reaction.h"
#include "game/talk/reactions/reaction_suggester.h"

ReactionSuggestionPill::ReactionSuggestionPill()
{
    set_name("ReactionSuggestionPill");
    set_mark(ButtonJuice::META_NO_JUICE);
    set_focus_mode(FocusMode::NONE);
    StyleBox box = StyleBox::flat(Color::hex("#1A2668"), HEIGHT / 2);
    box.border = Sides::all(2);
    box.border_color = ink::GOLD;
    box.margin = Sides::both(16, 4);
    for (const char* state : {"normal", "hover", "pressed"})
        override_theme(state, box);
    override_theme("icon_size", 28.f);
    pressed.connect([] { service<ReactionSuggester>().use_suggestion(); });
    hide();
}

// A key that the catalogue can't resolve hides the pill, so an older suggestion doesn't stay.
void ReactionSuggestionPill::show_for(const std::string& key, const Rect& anchor, const Rect& bounds)
{
    constexpr float SMALL = 0.6f;
    const auto reaction = ReactionCatalog::resolve(key);
    if (!reaction)
        return hide_now();
    _key = key;
    set_text(reaction->label);
    set_icon(reaction->icon);
    set_tooltip(tr("Envoyer « %s »", tr(reaction->label)));
    const float width = std::max(natural_width(), HEIGHT);
    // The right side is tried first. For an anchor from 300 to 348, a width of 120 and bounds
    // ending at 400, the pill would end at 476, so it moves to 300 - 8 - 120 = 172.
    float left = anchor.end().x + GAP;
    if (left + width > bounds.end().x)
        left = anchor.position.x - GAP - width;
    // The max keeps the clamp's range valid when the pill is larger than the bounds; it then
    // starts at their top left corner.
    const Vec2 last = glm::max(bounds.end() - Vec2(width, HEIGHT), bounds.position);
    const Vec2 corner = glm::clamp(Vec2(left, anchor.center().y - HEIGHT / 2), bounds.position, last);
    place(anchors::TOP_LEFT, {corner.x, corner.y, corner.x + width, corner.y + HEIGHT});
    _shown_at_ms = tree().clock().milliseconds();
    show();
    set_process(true);
    // A pop still running from the previous suggestion would work against the scale set next.
    _pop.kill();
    set_scale(Motion::reduced() ? 1 : SMALL);
    _pop = tween(*this).scale(1).over(Motion::dur(0.18)).curve(BACK_OUT);
}

void ReactionSuggestionPill::hide_now()
{
    _key.clear();
    _pop.kill();
    set_process(false);
    hide();
}

void ReactionSuggestionPill::draw_over(Canvas& canvas)
{
    constexpr float INSET = 24, ABOVE_EDGE = 5;
    // The line comes from the clock and not from a count of frames. In a pill 148 wide it is 100
    // long at first and 50 at half time.
    const double passed = double(tree().clock().milliseconds() - _shown_at_ms) / 1000;
    const float left = float(std::clamp(1 - passed / ReactionSuggester::SUGGESTION_DURATION_SEC, 0.0, 1.0));
    const float y = size().y - ABOVE_EDGE;
    canvas.line({INSET, y}, {INSET + (size().x - 2 * INSET) * left, y}, 2, ink::GOLD);
}
