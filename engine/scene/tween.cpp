#include "engine/scene/tween.h"
#include "engine/scene/tree.h"

void detail::start_tween(std::shared_ptr<TweenRun> run)
{
    run->start_frame = Tree::current()._frame;
    Tree::current()._tweens.push_back(std::move(run));
}

/// Moves one track to `elapsed` seconds after its step began.
static void _advance(TweenTrack& track, double elapsed)
{
    if (track.has_ended || elapsed < track.delay)
        return;
    if (!track.has_begun) {
        track.has_begun = true;
        track.begin();
    }
    const double time = track.length > 0 ? (elapsed - track.delay) / track.length : 1;
    if (time >= 1) {
        track.has_ended = true;
        track.apply(track.curve ? track.curve(1) : 1);
    } else
        track.apply(track.curve ? track.curve(time) : time);
}

void TweenRun::advance(double seconds)
{
    if (!host)
        end(false);
    else if (host->is_in_tree())
        play(seconds * speed);
}

/// Returns true if the step is over; the time that is left then counts for the next step.
bool TweenRun::_play_step()
{
    double length = 0;
    auto& tracks = steps[step].tracks;
    for (std::size_t i = 0; i < tracks.size() && !is_over; i++) {
        length = std::max(length, tracks[i]->delay + tracks[i]->length);
        _advance(*tracks[i], elapsed);
    }
    if (is_over || elapsed < length)
        return false;
    elapsed -= length;
    return true;
}

void TweenRun::play(double seconds)
{
    elapsed += seconds;
    double time_at_start = elapsed;
    while (_play_step()) {
        if (++step < steps.size())
            continue;
        if (loops == 1)
            return end(true);
        if (loops > 1)
            loops--;
        step = 0;
        for (auto& again : steps)
            for (auto& track : again.tracks)
                track->has_begun = track->has_ended = false;
        // An endless tween with a length of (almost) 0 plays once per frame, as it would never return otherwise.
        constexpr double SHORTEST = 0.001;
        if (loops == 0 && time_at_start - elapsed < SHORTEST) {
            elapsed = 0;
            return;
        }
        time_at_start = elapsed;
    }
}

void TweenRun::end(bool completed)
{
    if (std::exchange(is_over, true))
        return;
    if (completed)
        finished.emit();
    if (ended)
        ended->emit();
}

void Tween::kill()
{
    if (const auto run = _run)
        run->end(false);
}

void Tween::finish_now()
{
    const auto run = _run;
    if (!run || run->is_over)
        return;
    run->loops = 1;
    run->play(1e9);
}
