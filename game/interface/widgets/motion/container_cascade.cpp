/*
 * Hides a set of widgets, remembers their poses, and later brings them back one after another in a
 * single tween. `_collect` fills `_items`, `_run` waits for the transition and the delay,
 * `_animate` builds the tween, and `_end` puts everything in place, whether the run is complete or
 * cut short. `_items` is collected anew only after `_end`, because the callbacks of the tween
 * refer to it by index.
 */
#include "game/interface/widgets/motion/container_cascade.h"
#include "engine/base/log.h"
#include "engine/scene/within.h"
#include "game/interface/display/transition_manager.h"
#include "game/interface/widgets/motion/motion.h"

using Presets = MotionPresets;

void ContainerCascade::ready()
{
    if (!container)
        container = dynamic_cast<Control*>(parent());
    if (!container)
        return log_warning("ContainerCascade {} : le conteneur n'est pas un Control.", name());
    if (Motion::reduced())
        return;
    // The items are hidden at once for every trigger. With MANUAL they stay hidden until `play` or
    // `finish_now` is called.
    _collect();
    if (_items.empty() || trigger == MANUAL)
        return;
    if (trigger == READY || container->is_shown())
        tree().defer(*this, [this] { play(); });
    else
        container->shown_changed.connect_once(this, [this] { play(); });
}

void ContainerCascade::leave()
{
    if (_is_running)
        _end();
}

void ContainerCascade::_collect()
{
    std::vector<Control*> widgets;
    for (const std::string& path : items)
        widgets.push_back(container->at<Control>(path));
    if (items.empty())
        for (Node* child : container->children())
            widgets.push_back(dynamic_cast<Control*>(child));
    std::erase_if(widgets, [this](Control* widget) {
        return !widget || !widget->is_visible()
            || std::ranges::any_of(skip, [&](const std::string& path) { return container->at(path) == widget; });
    });

    _items.clear();
    _is_done = false;
    for (Control* widget : widgets) {
        const bool is_finale = use_finale_effect && widget == widgets.back();
        const Presets::Enter kind = is_finale ? finale_effect : effect;
        const bool tilts = Presets::rotates(kind) && tilt_max_deg > 0;
        // The pose has to be recorded before the opacity is set to 0 below, or the item would
        // return to being invisible.
        _items.push_back({*widget, kind, is_finale ? finale_distance : distance,
            tilts ? Presets::random_tilt(tilt_min_deg, tilt_max_deg) : 0,
            {widget->opacity(), widget->visual_offset(), widget->scale(), widget->rotation()}});
        widget->set_opacity(0);
    }
}

void ContainerCascade::play()
{
    if (!container || _is_running)
        return;
    if (_items.empty() || _is_done) {
        if (Motion::reduced())
            return;
        _collect();
    }
    _run();
}

void ContainerCascade::prepare()
{
    if (!container || Motion::reduced())
        return;
    // Items that were collected but not finished may still be hidden or displaced. They are put
    // back first, so that `_collect` records their real poses.
    if (!_items.empty() && !_is_done)
        _end();
    _collect();
}

void ContainerCascade::finish_now()
{
    if (_is_done || _items.empty())
        return;
    _end();
    finished.emit();
}

// ---------------------------------------------------------------------------------------------------------------------

Task<> ContainerCascade::_run()
{
    // This is set before the first wait, so that another call of `play` in the meantime does
    // nothing.
    _is_running = true;
    const auto run = _runs.begin();
    const double delay = celebration ? start_delay : Presets::quick(start_delay);
    co_await frames(2);
    if (wait_for_transition)
        co_await _wait_for_transition();
    co_await seconds(delay);
    // `prepare`, `finish_now` or `leave` may have ended this run while it waited.
    if (!run.is_current())
        co_return;
    if (Motion::reduced())
        co_return _end();
    _animate(_timing(delay));
}

Task<> ContainerCascade::_wait_for_transition()
{
    const auto* transition = find_service<TransitionManager>();
    if (!transition || !transition->is_busy())
        co_return;
    co_await within(MAX_REVEAL_WAIT, transition->transition_finished);
    co_await next_frame();
}

ContainerCascade::Timing ContainerCascade::_timing(double delay) const
{
    if (celebration)
        return {item_seconds, stagger};
    // If `quick` left times unchanged, a `max_total` of 0.5, no delay and 11 items of 0.18 seconds
    // would leave 0.32 seconds for 10 gaps. The gap shrinks from 0.06 to 0.032, and the last item
    // ends at 0.5. The lower limits keep some time after a long delay and avoid dividing by zero
    // for a single item.
    const double budget = std::max(max_total - delay, 0.06);
    const double length = std::min(Presets::quick(item_seconds), budget);
    const double steps = std::max(double(_items.size()) - 1, 1.0);
    return {length, std::min(Presets::quick(stagger), std::max((budget - length) / steps, 0.0))};
}

void ContainerCascade::_animate(const Timing& timing)
{
    ValueTween playing = tween(this);
    for (int i = 0; i < int(_items.size()); i++) {
        const Item& item = _items[std::size_t(i)];
        const bool is_finale = use_finale_effect && i + 1 == int(_items.size());
        const double start = timing.gap * i + (is_finale ? finale_pause : 0);
        // An item whose effect differs from the general one, such as a finale, takes the length
        // from that effect's own row if there is one.
        const auto own_row = item.effect == effect ? std::nullopt : Presets::celebration_row(item.effect);
        const double length = own_row ? Presets::seconds(*own_row) : timing.length;
        const auto emit = [this, i](const Signal<int, Control*>& signal) {
            if (Control* widget = _items[std::size_t(i)].widget.get())
                signal.emit(i, widget);
        };
        playing
            .at(start,
                [this, i, emit] {
                    emit(item_started);
                    // The widget is looked up again after the signal, since a handler may have
                    // destroyed it.
                    Control* widget = _items[std::size_t(i)].widget.get();
                    if (widget && !focus_target.empty() && container->at(focus_target) == widget && widget->is_shown())
                        widget->grab_focus();
                })
            .value(0, 1, [this, i](double k) { _items[std::size_t(i)].show(k); })
            .over(length)
            .delay(start)
            .at(start + length * Presets::landing_ratio(item.effect), [this, emit] { emit(item_landed); });
    }
    _playing = playing;
    _playing.finished().connect_once(this, [this] {
        // The items are in place and the state is reset before the signal, so a handler can call
        // `play` again.
        _end();
        finished.emit();
    });
}

void ContainerCascade::Item::show(double k) const
{
    if (widget)
        Presets::apply_sample(*widget, widget.get(), effect, Presets::sample_enter(effect, k, distance, tilt), rest);
}

void ContainerCascade::_end()
{
    // Waiting runs and the tween are stopped first, so that neither moves an item after it has
    // been put in its place.
    _runs.end_all();
    _playing.kill();
    for (const Item& item : _items)
        item.show(1);
    _is_running = false;
    _is_done = true;
}
