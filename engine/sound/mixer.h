#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "engine/sound/levels.h"
#include "engine/sound/sound_mix.h"
#include "engine/sound/sound_output.h"
#include <string>

/// Plays all sounds. A service, which is used through SoundPlayer.
///
/// The output is only in use while there is something to hear, and is opened again after it was lost. Without an
/// output, as in tests and for pictures, time passes for all sounds as if they were heard, but nothing is computed.
class Mixer : public Node {
public:
    explicit Mixer(std::unique_ptr<SoundOutput> output = nullptr) : _output(std::move(output)) { }
    ~Mixer() override { _stop_output(); }
    bool has_output() const { return _output != nullptr; }
    /// From now on, sounds can be heard.
    Signal<> output_started;

    /// Returns the bus of that name, which is created if there is none. All buses lead to "Master".
    SoundBus& bus(std::string_view name) { return _mix.bus(_mix.bus(name)); }

    /// Opens a long sound of the assets, an Ogg Vorbis file that is read while it plays. Returns null on failure.
    Task<std::shared_ptr<SoundStream>> open_stream(std::string path);

private:
    friend class SoundPlayer;
    struct Reading;

    void ready() override;
    /// Returns null if too many sounds are playing.
    Voice* _begin(Voice::Part part);
    /// Called when a sound has started, stopped or changed its volume.
    void _changed();
    void _update();
    void _run_output();
    Task<> _start_output();
    void _stop_output();
    void _let_time_pass();
    void _plan_next_update();
    Task<> _read_on(std::shared_ptr<Reading> reading);

    SoundMix _mix;
    const std::shared_ptr<SoundOutput> _output;
    Task<> _starting;
    bool _is_running = false;
    // Times in microseconds
    std::int64_t _passed_until = 0; ///< the time up to which the sounds have advanced
    std::int64_t _audible_at = 0; ///< when there was last something to hear
    std::int64_t _starting_at = 0; ///< when the output was last asked to open
    std::int64_t _try_again_at = 0; ///< when the output may be opened again after a failure
    Timer _update_timer;
    Signal<> _updated; ///< players report sounds that are over, and streams are refilled
};
