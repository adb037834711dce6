/*
 * Advances the sounds, opens and closes the output, and refills long sounds, all driven by one
 * timer and by changes to the voices. Starting a voice first brings the sounds up to the present,
 * then claims the voice, then checks the output and sets the timer. While the output runs, its
 * thread advances the voices; otherwise _let_time_pass does so by the clock. Slow work, which is
 * opening the output and reading files, goes to the Worker.
 */
#include "engine/sound/mixer.h"
#include "engine/files/assets.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/sound/vorbis_reader.h"

void Mixer::ready()
{
    _update_timer.timeout.connect(this, &Mixer::_update);
}

Voice* Mixer::_begin(Voice::Part part)
{
    // Must come before the voice begins, or the next catch-up would also advance the new sound by
    // time from before its start.
    _let_time_pass();
    Voice* voice = _mix.free_voice();
    if (voice)
        voice->begin(std::move(part));
    _changed();
    return voice;
}

void Mixer::_changed()
{
    if (!is_in_tree())
        return;
    _run_output();
    _plan_next_update();
}

void Mixer::_update()
{
    _let_time_pass();
    // Players have to look at their voices before tidy frees those that are over, as they release
    // them and report the end.
    _updated.emit();
    _mix.tidy();
    _changed();
}

/// The next update is due when a sound ends. While the output runs, there is at least one per second, to check the
/// output and refill streams.
void Mixer::_plan_next_update()
{
    const double soonest = _mix.seconds_to_next_end();
    if (!_is_running && std::isinf(soonest))
        return _update_timer.stop();
    // A sound that ends in 0.3 seconds gives 0.3, an infinite wait gives 1, and one that is
    // already over gives 0.01.
    const double wait = std::clamp(soonest, 0.01, 1.0);
    // The timer is only ever brought forward. If it fires too early, _update simply plans again.
    if (!_update_timer.is_running() || _update_timer.time_left() > wait)
        _update_timer.start(wait, false, Pace::REAL);
}

// The output --------------------------------------------------------------------------------------------------------

void Mixer::_run_output()
{
    constexpr std::int64_t REST_AFTER = 20'000'000; // many headphones swallow the first moment after a pause
    const std::int64_t now = tree().clock().microseconds();
    // Stopping a lost output first lets the same call open it again below.
    if (_is_running && _output->is_lost())
        _stop_output();
    if (_mix.is_audible()) {
        _audible_at = now;
        if (_output && !_is_running && !_starting.is_running() && now >= _try_again_at) {
            _starting_at = now;
            _starting = _start_output();
        }
    } else if (_is_running && now - _audible_at >= REST_AFTER)
        _stop_output();
}

Task<> Mixer::_start_output()
{
    constexpr std::int64_t TRY_AGAIN_AFTER = 2'000'000;
    // The lambda holds its own reference, so the output outlives the opening even if the mixer is
    // gone by then.
    const bool is_open = co_await service<Worker>().run([output = _output] { return output->open(); });
    _let_time_pass();
    _try_again_at = is_open ? 0 : _passed_until + TRY_AGAIN_AFTER;
    if (!is_open)
        co_return;
    _output->start(_mix);
    _is_running = true;
    _plan_next_update();
    output_started.emit();
}

void Mixer::_stop_output()
{
    if (!std::exchange(_is_running, false))
        return;
    _output->stop();
    // The output's thread has played up to now. Counting from an earlier time would advance the
    // sounds twice.
    _passed_until = is_in_tree() ? tree().clock().microseconds() : 0;
}

/// Advances all sounds while nobody listens. A sound that starts while the output is being opened waits for it a
/// moment, to be heard from its beginning.
void Mixer::_let_time_pass()
{
    if (!is_in_tree())
        return;
    constexpr std::int64_t PATIENCE = 250'000;
    const std::int64_t now = tree().clock().microseconds();
    const bool is_waiting = _starting.is_running() && now - _starting_at < PATIENCE;
    if (!_is_running && !is_waiting)
        _mix.pass(double(now - _passed_until) / 1e6);
    // Moves on even while waiting, so that time is dropped and not made up later. With calls 100
    // and 300 milliseconds after the opening began, the first advances nothing and the second 200
    // milliseconds.
    _passed_until = now;
}

// Long sounds -------------------------------------------------------------------------------------------------------

/// A file that is read while it plays.
struct Mixer::Reading {
    static constexpr double SECONDS_AHEAD = 4;

    std::unique_ptr<VorbisReader> reader;
    std::shared_ptr<SoundStream> stream;

    /// Reads until the stream is full.
    void read_on()
    {
        constexpr int PART = 4096;
        std::vector<float> part(std::size_t(PART * stream->channels));
        while (stream->room() >= PART) {
            const int count = reader->read(part);
            stream->write(std::span(part).first(std::size_t(count * stream->channels)));
            // A short part means the end of the file. Its frames are written before the stream is
            // finished.
            if (count < PART)
                return stream->finish();
        }
    }
    static std::shared_ptr<Reading> begin(const std::filesystem::path& file)
    {
        auto reader = VorbisReader::open(file);
        if (!reader)
            return nullptr;
        auto stream = std::make_shared<SoundStream>(reader->rate(), reader->channels(), SECONDS_AHEAD);
        auto reading = std::make_shared<Reading>(std::move(reader), std::move(stream));
        reading->read_on();
        return reading;
    }
};

Task<std::shared_ptr<SoundStream>> Mixer::open_stream(std::string path)
{
    if (!assets::exists(path))
        co_return nullptr;
    const auto reading =
        co_await service<Worker>().run([file = assets::path_of(path)] { return Reading::begin(file); });
    if (!reading)
        co_return nullptr;
    _read_on(reading);
    co_return reading->stream;
}

Task<> Mixer::_read_on(std::shared_ptr<Reading> reading)
{
    while (!reading->stream->is_finished()) {
        co_await _updated;
        if (reading->stream.use_count() == 1)
            co_return; // nobody plays it any more
        // Refills when about half of the stream is used up, which leaves time for the Worker to
        // read.
        if (reading->stream->left() < reading->stream->room())
            co_await service<Worker>().run([reading] { reading->read_on(); });
    }
}
