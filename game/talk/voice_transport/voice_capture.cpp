/*
 * Turns recorded sound, or a generated test tone, into frames for the voice codec. `start()` opens
 * the microphone on a worker, and `_begin()` resets all state before sound flows into `_recorded`.
 * From then on, each `poll()` takes the sound out in portions, and `_process()` filters,
 * amplifies, levels and resamples it, then emits each full frame. Handlers of the signals may call
 * `stop()`, so the loops check `_is_active` again each time.
 */
#include "game/talk/voice_transport/voice_capture.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/sound/effects.h"
#include "engine/sound/limiter.h"
#include "engine/sound/sound_mix.h"
#include <numbers>

VoiceCapture::~VoiceCapture()
{
    cut_ties();
    stop();
}

Task<bool> VoiceCapture::start()
{
    _is_wanted = true;
    if (!_is_active)
        co_await _opening.join([this] { return _open(); });
    // `stop()` may have been called while the microphone was opening, so the answer is whether
    // capturing runs now, not whether opening succeeded.
    co_return _is_active;
}

Task<bool> VoiceCapture::_open()
{
    if (test_tone_hz > 0) {
        _begin();
        co_return true;
    }
    // The task gets its own copies of the pointer and the setting, so it doesn't need this object
    // while it runs elsewhere.
    const bool is_open = co_await service<Worker>().run(
        [microphone = _microphone, no_echo = wants_no_echo] { return microphone->open(no_echo); });
    // `_begin()` has to come first, as it makes the stream that the microphone is given. If
    // `stop()` came during the wait, `_is_wanted` is false and the microphone is closed again.
    if (is_open && _is_wanted) {
        _begin();
        _microphone->start(_recorded);
    } else if (is_open)
        _microphone->stop();
    co_return is_open;
}

/// Starts with empty buffers, so that nothing from before a stop is sent after the next start.
void VoiceCapture::_begin()
{
    _recorded = std::make_shared<SoundStream>(SoundMix::RATE, 1, CAPTURE_BUFFER_SEC);
    _filters.clear();
    _filters.push_back(std::make_unique<PassFilter>(PassFilter::HIGH, 120));
    // At 16,000 samples a second, only tones below 8,000 Hz can be represented. Higher ones would
    // come back as false lower tones after resampling, so they are reduced before it.
    _filters.push_back(std::make_unique<PassFilter>(PassFilter::LOW, 7'000, 24));
    _levellers.clear();
    _levellers.push_back(std::make_unique<Compressor>(
        Compressor::Settings{.threshold_db = -20, .ratio = 3, .attack = 0.005, .release = 0.15}));
    _levellers.push_back(std::make_unique<Limiter>(-1));
    _resampler.reset();
    _pending.clear();
    _has_signal = _has_reported = false;
    _began_at = Tree::current().clock().milliseconds();
    _tone_frames = 0;
    _is_active = true;
}

void VoiceCapture::stop()
{
    _is_wanted = false;
    if (std::exchange(_is_active, false))
        _microphone->stop();
}

void VoiceCapture::poll()
{
    if (!_is_active)
        return;
    if (test_tone_hz > 0)
        _play_test_tone();
    std::array<float, std::size_t(2 * SoundMix::PORTION)> portion;
    while (_is_active && _recorded->left() > 0) {
        const int count = std::min(_recorded->left(), SoundMix::PORTION);
        const auto stereo = std::span(portion).first(2 * std::size_t(count));
        _recorded->copy(stereo);
        _recorded->skip(count);
        _process(stereo);
    }
    // `_has_reported` is exchanged last, after the other conditions hold. Otherwise, the first
    // poll would use up the only report.
    const std::int64_t passed = Tree::current().clock().milliseconds() - _began_at;
    if (_is_active && !_has_signal && passed > std::int64_t(1000 * NO_SIGNAL_SEC)
        && !std::exchange(_has_reported, true))
        no_signal_detected.emit();
}

void VoiceCapture::_process(std::span<float> stereo)
{
    for (const auto& filter : _filters)
        filter->apply(stereo);
    // The gain comes before the levellers, so that the limiter also catches peaks that the gain
    // creates.
    for (float& sample : stereo)
        sample *= _gain;
    for (const auto& leveller : _levellers)
        leveller->apply(stereo);
    std::ranges::copy(_resampler.push(stereo), std::back_inserter(_pending));
    // What doesn't fill a frame stays in `_pending` for the next call. Each frame is taken out of
    // it before the signal, and its level is measured before the samples are moved away.
    while (_is_active && _pending.size() >= VoiceCodec::FRAME_SAMPLES) {
        const auto end = _pending.begin() + VoiceCodec::FRAME_SAMPLES;
        VoiceCodec::Samples frame(_pending.begin(), end);
        _pending.erase(_pending.begin(), end);
        const double level = VoiceCodec::level_db(frame);
        _has_signal = _has_signal || level > VoiceCodec::SILENCE_DB;
        frames_emitted++;
        frame_captured.emit(std::move(frame), level);
    }
}

void VoiceCapture::_play_test_tone()
{
    const std::int64_t rate = SoundMix::RATE, hertz = std::llround(test_tone_hz);
    // Computes how many samples should have been played since the start. At a rate of 48,000, 500
    // milliseconds make 24,000, and the difference to `_tone_frames` is written now, as far as
    // there is room.
    const std::int64_t due = (Tree::current().clock().milliseconds() - _began_at) * rate / 1000;
    const auto count = std::size_t(std::clamp<std::int64_t>(due - _tone_frames, 0, _recorded->room()));
    std::vector<float> tone(count);
    for (float& sample : tone) {
        const double moment = std::fmod(double(_tone_frames) / rate, TEST_BURST_ON_SEC + TEST_BURST_OFF_SEC);
        // The remainder is taken in whole numbers, so the angle stays below one turn and exact,
        // however long the tone runs. This needs a whole number of hertz.
        const double angle = 2 * std::numbers::pi * double(_tone_frames * hertz % rate) / rate;
        const bool sounds = !test_tone_burst || moment < TEST_BURST_ON_SEC;
        sample = sounds ? float(test_tone_amplitude * std::sin(angle)) : 0;
        _tone_frames++;
    }
    _recorded->write(tone);
    // Samples that found no room are skipped, not made up for later, so the tone stays in step
    // with the clock.
    _tone_frames = due;
}
