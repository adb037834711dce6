#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "engine/sound/levels.h"
#include "engine/sound/sound_mix.h"
#include "engine/sound/sound_output.h"
#include <string>

/// Plays all that sounds; a SoundPlayer is the way to it. A service.
///
/// The output is in use only while there is something to hear, and comes back by itself when it was lost. Without one,
/// time passes for all sounds as if they were heard, and nothing is computed: so it is in tests and for pictures.
class Mixer : public Node {
public:
    explicit Mixer(std::unique_ptr<SoundOutput> output = nullptr) : _output(std::move(output)) { }
    ~Mixer() override { _stop_output(); }
    bool has_output() const { return _output != nullptr; }
    /// From now on somebody can hear what plays.
    Signal<> output_started;

    /// Where sounds come together under that name; made when there is none. All others end in "Master".
    SoundBus& bus(std::string_view name) { return _mix.bus(_mix.bus(name)); }

    /// A long sound among the assets, read while it plays: an Ogg Vorbis file. Nothing when that fails.
    Task<std::shared_ptr<SoundStream>> open_stream(std::string path);

private:
    friend class SoundPlayer;
    struct Reading;

    void ready() override;
    /// Nothing when too much sounds already.
    Voice* _begin(Voice::Part part);
    /// Something sounds otherwise than before.
    void _changed();
    void _look();
    void _run_output();
    Task<> _start_output();
    void _stop_output();
    void _let_time_pass();
    void _plan_next_look();
    Task<> _read_on(std::shared_ptr<Reading> reading);

    SoundMix _mix;
    const std::shared_ptr<SoundOutput> _output;
    Task<> _starting;
    bool _is_running = false;
    std::int64_t _passed_until = 0; ///< all times are in microseconds
    std::int64_t _audible_at = 0, _starting_at = 0, _try_again_at = 0;
    Timer _next_look;
    Signal<> _looked; ///< what is over can be told, and what runs low read on
};
