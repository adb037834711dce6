#include "game/home/menus/home/live_online_chip.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/motion/motion.h"

static Row& _add_dot(Row& chip)
{
    constexpr float SIDE = 8;
    auto& dot = chip.add<Panel>();
    dot.override_theme("panel", StyleBox::flat(Color::hex("#3DDC84"), 999));
    dot.set_minimum_size(Vec2(SIDE));
    dot.set_vertical(Align::CENTER);
    return chip;
}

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
    return (_live.online.show ? 1 : 0) + std::min(_live.feed.entries.size(), MAX_FEED_LINES);
}

void LiveOnlineChip::apply(const LiveRecord& live)
{
    _live = live;
    const std::size_t count = _slot_count();
    set_visible(count > 0);
    if (count < 2)
        _rotation.stop();
    else if (!_rotation.is_running())
        _rotation.start(ROTATE_S, true);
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
    _slot = (_slot + 1) % _slot_count();
    _show_slot(true);
}

void LiveOnlineChip::_show_slot(bool fades)
{
    if (_live.online.show && _slot == 0)
        return _count_to(_live.online.count, fades);
    _counting.kill();
    _shown_count.reset();
    _swap_text(LiveStats::feed_line(_live.feed.entries[_slot - (_live.online.show ? 1 : 0)]), fades);
}

/// Animates the number of players from the displayed value to the new one.
void LiveOnlineChip::_count_to(int count, bool fades)
{
    const auto text = [is_capped = _live.online.capped](
                          double number) { return LiveStats::online_text(int(std::lround(number)), is_capped); };
    if (!_shown_count || *_shown_count == count || !_label.is_shown()) {
        _shown_count = count;
        return _swap_text(text(count), fades);
    }
    _fading.kill();
    _label.set_opacity(1);
    _counting.kill();
    _counting = tween(this)
                    .value(*_shown_count, count,
                        [this, text](double number) {
                            _shown_count = int(std::lround(number));
                            _label.set_text(text(number));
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
