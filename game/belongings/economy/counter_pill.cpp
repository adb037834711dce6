/*
 * Shows an amount that counts towards its new value. `_value` takes the real amount at once, while
 * `_target` is where the number is heading; the two may differ while locks are held, and the last
 * unlock brings them together.
 */
#include "game/belongings/economy/counter_pill.h"
#include "engine/base/amount.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion_presets.h"

static constexpr float TOUCH = 48;

WalletPill::WalletPill(Icon icon) : Button(std::move(icon), "CounterPill")
{
    set_translated(false);
    set_focus_mode(FocusMode::NONE);
    set_mark(ButtonJuice::META_NO_JUICE);
}

bool WalletPill::has_point(Vec2 point) const
{
    // A pill 32 high reacts to 8 more above and below, 48 in all; one taller than 48 gets nothing
    // extra.
    const float beside = std::max(0.f, (TOUCH - size().y) / 2);
    return Rect{{0, -beside}, size() + Vec2(0, 2 * beside)}.contains(point);
}

void CounterPill::_write(double value)
{
    _shown = value;
    set_text(amount_text(std::llround(value)));
}

void CounterPill::start_at(int value)
{
    _counting.kill();
    _value = _target = value;
    _write(value);
}

void CounterPill::_count_to(int value, double seconds)
{
    _target = value;
    _counting.kill();
    MotionPresets::pop(*this, MotionPresets::POP_PULSE);
    // Starts from the number now shown, so an interrupted count goes on without a jump.
    _counting = MotionPresets::count(*this, [this](double now) { _write(now); }, _shown, value, seconds, SINE_OUT);
}

void CounterPill::follow(int value)
{
    // Stored even while locked, so that unlock() knows the amount to end on.
    if (std::exchange(_value, value) != value && _locks == 0)
        _count_to(value, COUNT_UP_DURATION);
}

void CounterPill::bump(int amount)
{
    if (amount != 0)
        _count_to(_target + amount, BUMP_DURATION);
}

void CounterPill::unlock()
{
    _locks = std::max(0, _locks - 1);
    if (_locks == 0 && _target != _value)
        start_at(_value);
}
