#pragma once
#include "engine/sound/mixer.h"

/// Plays one sound at a time, on one bus of the Mixer. Whoever makes sounds has one, or several.
///
///     _voice.play(load_sound("voices/bravo.ogg"));
///     co_await _voice.finished;
class SoundPlayer : public Object {
public:
    explicit SoundPlayer(std::string bus = "Master") : _bus(std::move(bus)) { }
    ~SoundPlayer() override { stop(); }

    /// In place of what it has played until now. Nothing happens without a sound. `pitch` 2: an octave higher, and
    /// twice as fast.
    void play(std::shared_ptr<const Sound> sound, double pitch = 1);
    void play(std::shared_ptr<SoundStream> stream, double pitch = 1);
    void stop();
    bool is_playing() const { return _playing() != nullptr; }
    /// Until its end; 0 when it does not play.
    double seconds_left() const { return is_playing() ? _voice->seconds_left() : 0; }
    /// Where nobody listens, a stream runs on only now and then: from here on it tells rightly what is left.
    void follow_time();

    /// In decibels, see levels.h. `seconds` is how long it takes to get there; it never jumps.
    void set_volume(double decibels, double seconds = 0);
    double volume() const { return _volume; }
    /// At SILENT_DB it halts and goes on from there later. Otherwise it plays on unheard.
    void set_halts_when_silent(bool halts) { _halts_when_silent = halts; }

    /// It has come to its end by itself.
    Signal<> finished;

private:
    void _begin(Voice::Part part);
    Voice* _playing() const { return _mixer ? _voice : nullptr; }
    void _look();

    const std::string _bus;
    Weak<Mixer> _mixer;
    Voice* _voice = nullptr;
    double _volume = 0;
    bool _halts_when_silent = false;
};
