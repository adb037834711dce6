#pragma once
#include "engine/base/flow.h"
#include "engine/sound/microphone.h"
#include "engine/sound/sound_effect.h"
#include "game/talk/voice_transport/voice_codec.h"

/// Records the player's voice, removes noise and evens out its volume. The result comes in frames of 20 milliseconds.
class VoiceCapture : public Object {
public:
    static constexpr double CAPTURE_BUFFER_SEC = 0.3, NO_SIGNAL_SEC = 2.5;
    static constexpr double TEST_BURST_ON_SEC = 0.9, TEST_BURST_OFF_SEC = 0.6;

    explicit VoiceCapture(std::shared_ptr<Microphone> microphone) : _microphone(std::move(microphone)) { }
    ~VoiceCapture() override;

    // A test tone that comes and goes, for machines without a microphone
    double test_tone_hz = 0; ///< 0: none
    bool test_tone_burst = true;
    double test_tone_amplitude = 0.35;

    /// Removes the device's own sound if the system can do that. A change takes effect at the next start.
    bool wants_no_echo = true;
    /// Multiplies the volume by this number, at least 0.01.
    void set_gain(double linear) { _gain = float(std::max(linear, 0.01)); }

    /// Returns false if the microphone can't be opened, or was stopped in the meantime.
    Task<bool> start();
    void stop();
    bool is_active() const { return _is_active; }
    bool is_lost() const { return _is_active && _microphone->is_lost(); }
    /// True if there was anything but silence since the start.
    bool has_heard_signal() const { return _has_signal; }
    /// Processes what was recorded since the last call.
    void poll();

    Signal<VoiceCodec::Samples, double> frame_captured; ///< the frame, and its level in decibels
    Signal<> no_signal_detected; ///< once after each start
    int frames_emitted = 0;

private:
    Task<bool> _open();
    void _begin();
    void _play_test_tone();
    void _process(std::span<float> stereo);

    const std::shared_ptr<Microphone> _microphone;
    OneFlight<bool> _opening;
    bool _is_wanted = false, _is_active = false;
    bool _has_signal = false, _has_reported = false;
    std::int64_t _began_at = 0;
    float _gain = 1;
    std::shared_ptr<SoundStream> _recorded;
    SoundEffects _filters, _levellers; ///< remove noise; even out the volume
    VoiceCodec::Resampler _resampler{48'000, VoiceCodec::SAMPLE_RATE};
    VoiceCodec::Samples _pending;
    std::int64_t _tone_frames = 0; ///< played so far
};
