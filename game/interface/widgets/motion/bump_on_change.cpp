/*
 * Intercepts the texts written to the parent label, and can make the label bump and count to the
 * new number. `_on_write` decides what happens to a text: `_plan` compares it with the one on
 * display, and `_count` then writes the steps in between. Without a plan the filter returns false
 * and the text passes normally.
 */
#include "game/interface/widgets/motion/bump_on_change.h"
#include "engine/base/amount.h"
#include "engine/base/random.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include <charconv>

void BumpOnChange::ready()
{
    _label = dynamic_cast<Label*>(parent());
    if (!_label)
        return;
    // The label may outlive this node, so the filter holds a weak reference and lets texts through
    // once the node is gone.
    _label->set_write_filter(
        [self = Weak<BumpOnChange>(this)](const std::string& text) { return self && self->_on_write(text); });
    _settle();
}

Task<> BumpOnChange::_settle()
{
    co_await frames(settle_frames);
    _is_settled = true;
}

void BumpOnChange::pop()
{
    PopSpec spec;
    spec.amount = bump_amount;
    spec.rotation_deg = bump_rotation_deg;
    if (_label)
        MotionPresets::pop(*_label, spec);
}

void BumpOnChange::write_now(std::string text)
{
    // A running count would overwrite the text at its next step.
    _counting.kill();
    if (_label)
        _label->write(std::move(text));
}

bool BumpOnChange::_on_write(const std::string& text)
{
    if (!_is_settled)
        return false;
    if (Motion::reduced() || !_label->is_shown()) {
        _counting.kill();
        return false;
    }
    if (text == _label->text()) {
        _counting.kill(); // it was counting to another number
        return false;
    }
    // The displayed number is the start, even in the middle of a count. If 130 is visible on the
    // way to 200 and 300 arrives, the new count runs from 130 to 300.
    const auto plan = count_up ? _plan(text) : std::nullopt;
    _counting.kill();
    if (plan)
        _count(*plan, text);
    if (bump)
        pop();
    return plan.has_value();
}

// ---------------------------------------------------------------------------------------------------------------------

namespace {

/// A text split at its first number.
struct Numbered {
    std::string_view before, after;
    double number = 0;
    bool has_groups = false; ///< of three digits
};

}

/// Returns the length of the separator at the start of `text` if a group of three digits follows, else 0.
static std::size_t _group_separator_length(std::string_view text)
{
    for (const std::string_view separator : {",", "\u00a0"})
        if (text.starts_with(separator)) {
            const std::string_view rest = text.substr(separator.size());
            // Exactly three digits must follow: ",500" is a group, but ",50" and ",5000" aren't.
            // `min` covers digits that reach the end of the text, where the search finds nothing.
            return std::min(rest.find_first_not_of("0123456789"), rest.size()) == 3 ? separator.size() : 0;
        }
    return 0;
}

static std::optional<Numbered> _numbered(std::string_view text)
{
    const auto first = text.find_first_of("0123456789");
    if (first == text.npos)
        return {};
    // A minus sign directly before the first digit belongs to the number.
    const auto begin = first > 0 && text[first - 1] == '-' ? first - 1 : first;
    std::string digits(text.substr(begin, first - begin));
    auto end = first;
    bool has_groups = false;
    // Collects the digits and skips the separators. "1,250 coins" gives the digits "1250" and
    // leaves " coins" as the text after the number.
    for (;;) {
        const auto next = std::min(text.find_first_not_of("0123456789", end), text.size());
        digits += text.substr(end, next - end);
        end = next;
        const std::size_t separator = _group_separator_length(text.substr(end));
        if (separator == 0)
            break;
        has_groups = true;
        end += separator;
    }
    std::int64_t number = 0;
    // A number too large for 64 bits is treated like a text without a number, so there is no
    // count.
    if (std::from_chars(digits.data(), digits.data() + digits.size(), number).ec != std::errc())
        return {};
    return Numbered{text.substr(0, begin), text.substr(end), double(number), has_groups};
}

std::optional<BumpOnChange::Plan> BumpOnChange::_plan(const std::string& text) const
{
    const auto from = _numbered(_label->text()), to = _numbered(text);
    // Counting makes sense only if the rest of the text is equal: "3/10" can count to "4/10", but
    // "3/10" to "3/20" changes at once.
    if (!from || !to || from->before != to->before || from->after != to->after)
        return {};
    // The texts are copied, because the count goes on after the label's text has changed. Groups
    // in either text are enough, so 950 to 1,250 uses them throughout.
    return Plan{
        std::string(to->before), std::string(to->after), from->number, to->number, from->has_groups || to->has_groups};
}

void BumpOnChange::_count(const Plan& plan, std::string text)
{
    // Starts in the interval of the old number, so that no tick sounds before a boundary is
    // passed. From 95 with a tick every 10, this is 9.
    _last_tick = tick_every > 0 ? int(std::floor(plan.from / tick_every)) : 0;
    _counting = MotionPresets::count(
        *this,
        [this, plan](double value) {
            _tick(plan, value);
            const auto number = std::int64_t(std::llround(value));
            _label->write(plan.before + (plan.has_groups ? amount_text(number) : std::to_string(number)) + plan.after);
        },
        plan.from, plan.to, count_seconds, count_easing);
    // The last step writes the requested text itself, as its formatting may differ from that of
    // the steps.
    _counting.finished().connect_once(this, [this, text = std::move(text)] { _label->write(text); });
}

void BumpOnChange::_tick(const Plan& plan, double value)
{
    if (tick_every <= 0 || tick_sfx.empty())
        return;
    const int tick = int(std::floor(value / tick_every));
    // One step plays at most one sound, even if it passes several multiples.
    if (std::exchange(_last_tick, tick) == tick)
        return;
    const double distance = plan.to - plan.from;
    // When counting down, both differences are negative, so the progress still runs from 0 to 1.
    Sounds::play(tick_sfx, tick_pitch(distance == 0 ? 1 : std::clamp((value - plan.from) / distance, 0.0, 1.0)));
}

double BumpOnChange::tick_pitch(double progress) const
{
    const double jitter = double(tick_pitch_jitter);
    // With a rise of 0.5 and no jitter, the pitch is 1.25 halfway through the count.
    const double pitch =
        1 + double(tick_pitch_rise) * std::clamp(progress, 0.0, 1.0) + chance().between(-jitter, jitter);
    // A large negative rise or jitter can't bring the pitch down to zero or below.
    return std::max(pitch, 0.1);
}
