/*
 * Shows one text at a time from the latest LiveRecord: first the player count, if it may be shown,
 * then the winners. New data comes in through apply(), which keeps the slot valid, and a timer
 * moves on to the next slot. A changed count runs up or down in place, while other texts are faded
 * in or set at once.
 */
#include "game/home/menus/home/live_online_chip.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/motion/motion.h"

static Row& _add_dot(Row& chip)
{
    constexpr float DOT_SIZE = 8;
    auto& dot = chip.add<Panel>();
    dot.override_theme("panel", StyleBox::flat(Color::hex("#3DDC84"), 999));
    dot.set_minimum_size(Vec2(DOT_SIZE));
    dot.set_vertical(Align::CENTER);
    return chip;
}

// The dot is added while `_label` is being initialised, so it comes before the text in the row.
LiveOnlineChip::LiveOnlineChip() : Row(6), _label(_add_dot(*this).add<Label>("", "Caption"))
{
    set_pointer_mode(PointerMode::IGNORE);
    _label.set_translated(false); // the text contains players' names
    _label.set_cut(true);
    _label.set_horizontal(Align::FILL, 1);
    _rotation.timeout.connect(this, &LiveOnlineChip::_show_next);
    hide();
}

std::size_t LiveOnlineChip::_slot_count() const
{
    // With a count and five entries in the feed, this is 1 + min(5, 3) = 4.
    return (_live.online.show ? 1 : 0) + std::min(_live.feed.entries.size(), MAX_FEED_LINES);
}

void LiveOnlineChip::apply(const LiveRecord& live)
{
    _live = live;
    const std::size_t count = _slot_count();
    set_visible(count > 0);
    // A single text needs no rotation. A running timer is left alone, so that frequent records
    // don't keep putting off the next text.
    if (count < 2)
        _rotation.stop();
    else if (!_rotation.is_running())
        _rotation.start(ROTATE_S, true);
    // Without the old number, the next count appears directly instead of running up from an
    // outdated value.
    if (count == 0) {
        _shown_count.reset();
        return;
    }
    if (_slot >= count)
        _slot = 0;
    _show_slot(false);
}

void LiveOnlineChip::_show_next()
{
    // The timer only runs with two or more slots, so the divisor isn't zero. Of 4 slots, slot 3 is
    // followed by slot 0.
    _slot = (_slot + 1) % _slot_count();
    _show_slot(true);
}

/// Returns the text of a slot. The first one is the number of players, if it is known, and the others are winners.
static std::string _text_for_slot(const LiveRecord& live, std::size_t slot)
{
    if (live.online.show && slot == 0)
        return LiveStats::online_text(live.online.count, live.online.capped);
    return LiveStats::feed_line(live.feed.entries[slot - (live.online.show ? 1 : 0)]);
}

void LiveOnlineChip::_show_slot(bool fades)
{
    const bool is_count = _live.online.show && _slot == 0;
    if (is_count && _shown_count && *_shown_count != _live.online.count && _label.is_shown())
        return _count_to(_live.online.count);
    // A count that is still running would write its numbers over the new text.
    _counting.kill();
    _shown_count = is_count ? std::optional(_live.online.count) : std::nullopt;
    _swap_text(_text_for_slot(_live, _slot), fades);
}

/// Animates the number of players from the displayed value to the new one.
void LiveOnlineChip::_count_to(int count)
{
    _fading.kill();
    _label.set_opacity(1);
    _counting.kill();
    _counting = tween(this)
                    .value(*_shown_count, count,
                        [this](double number) {
                            // Storing each step lets a newer record continue from the number on
                            // the screen, for example from 110 on the way from 100 to 120.
                            _shown_count = int(std::lround(number));
                            _label.set_text(LiveStats::online_text(*_shown_count, _live.online.capped));
                        })
                    .over(Motion::dur(COUNT_TWEEN_S));
}

void LiveOnlineChip::_swap_text(std::string text, bool fades)
{
    _fading.kill();
    if (!fades || text == _label.text() || Motion::reduced()) {
        _label.set_opacity(1);
        _label.set_text(std::move(text));
        return;
    }
    _fading =
        tween(_label).opacity(0).over(FADE_S).call([this, text] { _label.set_text(text); }).opacity(1).over(FADE_S);
}
