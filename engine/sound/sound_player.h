#pragma once
#include "engine/sound/mixer.h"

/// Plays one sound at a time, on one bus of the Mixer. Each object that makes sounds has one or more of these.
///
///     _voice.play(load_sound("voices/bravo.ogg"));
///     if (_voice.is_playing()) // false if the file is missing, or if too many sounds are playing
///         co_await _voice.finished;
class SoundPlayer : public Object {
public:
    explicit SoundPlayer(std::string bus = "Master") : _bus(std::move(bus)) { }
    ~SoundPlayer() override { stop(); }

    /// Replaces the current sound. Does nothing if `sound` is null. A `pitch` of 2 is an octave higher, and twice as
    /// fast.
    void play(std::shared_ptr<const Sound> sound, double pitch = 1);
    void play(std::shared_ptr<SoundStream> stream, double pitch = 1);
    void stop();
    bool is_playing() const { return _playing() != nullptr; }
    /// The time until the sound ends, or 0 if none is playing.
    double seconds_left() const { return is_playing() ? _voice->seconds_left() : 0; }
    /// Without an output, a stream only advances now and then. Call this to bring it up to date before reading what is
    /// left of it.
    void follow_time();

    /// In decibels, see levels.h. The change takes `seconds`, and is never abrupt.
    void set_volume(double decibels, double seconds = 0);
    double volume() const { return _volume; }
    /// If set, the sound pauses at SILENT_DB and continues from there later. Otherwise it plays on without being heard.
    void set_halts_when_silent(bool halts) { _halts_when_silent = halts; }

    /// The sound has come to its end without being stopped.
    Signal<> finished;

private:
    void _begin(Voice::Part part);
    Voice* _playing() const { return _mixer ? _voice : nullptr; }
    void _update();

    const std::string _bus;
    Weak<Mixer> _mixer;
    Voice* _voice = nullptr;
    double _volume = 0;
    bool _halts_when_silent = false;
};
