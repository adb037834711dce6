/*
 * Builds a coloured pill for an event and lets it fade in, wait and fade out. `tell` assembles the
 * pill and then starts `_show` without awaiting it, so the lines run their timelines side by side.
 * The column and its contents let the pointer through to the board.
 */
#include "game/table/hud/match_feed.h"
#include "engine/scene/timer.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/motion/motion.h"

MatchFeed::MatchFeed(double seconds) : Column(6), _seconds(seconds)
{
    set_name("Feed");
    set_pointer_mode(PointerMode::IGNORE);
}

void MatchFeed::set_side(Align side)
{
    // Kept for the pills that `tell` adds later; the loop moves those already standing.
    _side = side;
    for (Node* line : children())
        static_cast<Control*>(line)->set_horizontal(side);
}

void MatchFeed::tell(int seat, std::string text, Color fill, std::unique_ptr<Control> sign)
{
    // Picks the ink by the fill: luminance 0.6 gives dark text and border, while exactly 0.5 still
    // gets white.
    const bool is_light = fill.luminance() > 0.5f;
    auto& pill = add<PanelBox>();
    pill.set_horizontal(_side);
    StyleBox box = StyleBox::flat(fill, 18);
    box.border = Sides::all(2);
    box.border_color = is_light ? ink::DARK : ink::WHITE.with_alpha(0.28f);
    box.margin = {8, 4, 12, 4};
    pill.override_theme("panel", box);
    auto& row = pill.add<Row>(6.f);
    if (seat >= 0)
        row.add<Avatar>(Avatar::S24).set_seat_id(seat);
    if (sign)
        row.add_child(std::move(sign));
    // Runs before the label is added, so it centres just the avatar and the sign.
    for (Node* part : row.children())
        static_cast<Control*>(part)->set_vertical(Align::CENTER);
    auto& label = row.add<Label>(std::move(text), "BodyS");
    label.override_theme("text", is_light ? ink::DARK : ink::WHITE);
    label.override_theme("text_size", 14.f);
    label.set_translated(false);
    label.set_wrap(true);
    for (Control* part : pill.all<Control>())
        part->set_pointer_mode(PointerMode::IGNORE);
    pill.set_pointer_mode(PointerMode::IGNORE);
    while (child_count() > MAX_LINES)
        child(0).queue_free();
    _show(pill);
}

Task<> MatchFeed::_show(Weak<Control> line)
{
    line->set_opacity(0);
    co_await tween(*line).opacity(1).over(Motion::dur(0.18));
    co_await seconds(_seconds, Pace::REAL);
    // The line may have been removed during the wait, hence the weak reference and a new check
    // after every further pause.
    if (line)
        co_await tween(*line).opacity(0).over(Motion::dur(0.3));
    if (line)
        line->queue_free();
}
