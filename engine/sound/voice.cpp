/*
 * Takes a voice from FREE through PLAYING to OVER and back, with the work split between two
 * threads. The main thread fills the voice in begin() and then passes its wishes on through
 * _requested and _is_stopped. The mixing thread calls play() block by block, which picks the
 * level, checks whether a stream runs dry, copies and interpolates the source, adds it to the mix
 * and moves on. When nothing more is to come, or a stopped voice has faded out, the voice is OVER,
 * and tidy() frees it once it was released.
 */
#include "engine/sound/voice.h"
#include "engine/sound/interpolation.h"
#include <limits>
#include <numbers>

void Voice::begin(Part part)
{
    _part = std::move(part);
    _is_held = true;
    const int rate = _part.sound ? _part.sound->rate : _part.stream->rate;
    // A 44100 Hz sound at pitch 1 moves on by 0.91875 of its frames per mixed frame. The upper
    // limit keeps what a block reads within the workspace.
    _step = std::clamp(_part.pitch * rate / MIX_RATE, 0.01, MOST_STEP);
    _between = 0;
    _place.store(0, std::memory_order_relaxed);
    _fade = {_part.level, 0};
    _requested.store(_fade, std::memory_order_relaxed);
    _is_stopped.store(false, std::memory_order_relaxed);
    // A sound starts softly by itself, but a stream may start anywhere in a wave.
    _level = _start_level = _part.sound ? _part.level : 0;
    _faded = 0;
    // Stored last, with release: a mixing thread that sees PLAYING also sees everything set above.
    _state.store(PLAYING, std::memory_order_release);
}

void Voice::fade_to(float level, double seconds)
{
    _requested.store({level, float(seconds)}, std::memory_order_relaxed);
}

void Voice::release()
{
    _is_held = false;
    _is_stopped.store(true, std::memory_order_relaxed);
}

void Voice::tidy()
{
    if (_is_held || !is_over())
        return;
    // The sound is let go before the voice is FREE, because begin() may fill it again from then
    // on.
    _part = {};
    _state.store(FREE, std::memory_order_release);
}

double Voice::seconds_left() const
{
    if (_is_stopped.load(std::memory_order_relaxed))
        return SHORTEST_FADE;
    if (_part.halts_when_silent && !is_wanted())
        return std::numeric_limits<double>::infinity();
    const bool goes_on = _part.stream && !_part.stream->is_finished();
    return goes_on ? 1 : _left() / (_step * MIX_RATE);
}

bool Voice::is_wanted() const
{
    return is_playing() && !_is_stopped.load(std::memory_order_relaxed)
        && _requested.load(std::memory_order_relaxed).level > 0;
}

int Voice::_left() const
{
    return _part.sound ? _part.sound->length() - _place.load(std::memory_order_relaxed) : _part.stream->left();
}

// The mixing thread -------------------------------------------------------------------------------------------------

/// Interpolates a fade. The two halves of a cross-fade together keep the loudness.
static float _interpolated(float from, float to, double k)
{
    const double angle = k * std::numbers::pi / 2;
    // Ends on exactly the target. play() compares the level with 0, which the cosine would only
    // come close to.
    if (k >= 1)
        return to;
    return to > from ? from + (to - from) * float(std::sin(angle)) : to + (from - to) * float(std::cos(angle));
}

float Voice::_next_level(int frames)
{
    const bool is_stopped = _is_stopped.load(std::memory_order_relaxed);
    const Fade requested = is_stopped ? Fade{0, 0} : _requested.load(std::memory_order_relaxed);
    // A new request starts from the level reached so far, so a fade cut short doesn't jump. After
    // a stop at level 1, a block of 240 frames is 0.005 of 0.01 seconds, which gives the cosine of
    // 45 degrees, about 0.71.
    if (requested != _fade) {
        _fade = requested;
        _start_level = _level;
        _faded = 0;
    }
    _faded += double(frames) / MIX_RATE;
    return _interpolated(_start_level, _fade.level, _faded / std::max<double>(_fade.seconds, SHORTEST_FADE));
}

/// `source` begins one frame before the first one that is heard.
static void _add(float* stereo, int frames, const float* source, double start, double step, float from, float to)
{
    const float change = (to - from) / float(frames);
    if (step == 1 && start == 0) {
        for (int i = 0; i < frames; i++) {
            const float level = from + change * float(i);
            stereo[2 * i] += source[2 * i + 2] * level;
            stereo[2 * i + 1] += source[2 * i + 3] * level;
        }
        return;
    }
    for (int i = 0; i < frames; i++) {
        const float place = float(start) + float(step) * float(i);
        const int whole = int(place);
        const Neighbours neighbours(place - float(whole));
        const float level = from + change * float(i);
        stereo[2 * i] += neighbours.of(source + 2 * whole, 2) * level;
        stereo[2 * i + 1] += neighbours.of(source + 2 * whole + 1, 2) * level;
    }
}

bool Voice::play(float* stereo, int frames, std::span<float> workspace)
{
    const float from = _level;
    _level = _next_level(frames);
    const bool is_silent = from == 0 && _level == 0;
    // Over only after a whole silent block, so the block that fades down to 0 is still mixed.
    if (is_silent && _is_stopped.load(std::memory_order_relaxed)) {
        _state.store(OVER, std::memory_order_release);
        return false;
    }
    // Returning before _advance() is what pauses the sound: its place stays as it is.
    if (is_silent && _part.halts_when_silent)
        return false;
    const bool is_dry = _runs_dry(frames);
    // When a stream runs dry, the frames that have arrived are used to fade out. Once silent, a
    // voice that is being mixed takes none, so that more can gather.
    if (is_dry)
        frames = from > 0 || !stereo ? std::min(frames, _playable()) : 0;
    if (is_dry || !stereo) { // fades in when it continues
        _level = _start_level = 0;
        _faded = 0;
    }
    const bool is_heard = stereo && !is_silent && frames > 0;
    if (is_heard) {
        _copy(workspace.first(2 * std::size_t(_between + _step * frames + NEIGHBOURS)));
        _add(stereo, frames, workspace.data(), _between, _step, from, _level);
    }
    _advance(frames);
    return is_heard;
}

/// True if a stream would not have enough left to fade out next time.
bool Voice::_runs_dry(int frames) const
{
    return _part.stream && !_part.stream->is_finished() && _playable() < frames + int(SHORTEST_FADE * MIX_RATE);
}

int Voice::_playable() const
{
    return std::max(int((_part.stream->left() - NEIGHBOURS - _between) / _step), 0);
}

/// Copies the next frames. Beyond the end of the sound there is silence.
void Voice::_copy(std::span<float> stereo) const
{
    const int count = std::min(int(stereo.size()) / 2, _left());
    if (_part.stream)
        _part.stream->copy(stereo.first(2 * std::size_t(count)));
    else {
        constexpr float FULL = 32768;
        const int channels = _part.sound->channels;
        const std::int16_t* frame = _part.sound->samples.data() + _place.load(std::memory_order_relaxed) * channels;
        for (std::size_t i = 0; i < 2 * std::size_t(count); i += 2, frame += channels) {
            stereo[i] = float(frame[0]) / FULL;
            stereo[i + 1] = float(frame[channels - 1]) / FULL;
        }
    }
    std::ranges::fill(stereo.subspan(2 * std::size_t(count)), 0.f);
}

void Voice::_advance(int frames)
{
    // After the end of the stream is announced nothing more is written, so a _left() of 0 read
    // later is final. The other way round, frames could arrive between the two reads and be lost.
    const bool comes_no_more = _part.sound || _part.stream->is_finished(); // must be read before `_left`
    const double end = _between + _step * frames;
    // From 0.5, five frames at a step of 1.25 lead to 6.75: 6 frames are passed, and 0.75 is kept
    // for the next block.
    const int passed = std::min(int(end), _left());
    _between = end - int(end);
    if (_part.stream)
        _part.stream->skip(passed);
    else
        _place.store(_place.load(std::memory_order_relaxed) + passed, std::memory_order_relaxed);
    if (comes_no_more && _left() == 0)
        _state.store(OVER, std::memory_order_release);
}
