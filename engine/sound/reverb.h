#pragma once
#include "engine/sound/effects.h"

/// The sound of a room: eight delays that feed each other until the sound has died away.
class Reverb : public SoundEffect {
public:
    struct Settings {
        double room_size = 0.5; ///< 0 to 1: how long the sound lasts
        double damping = 0.5; ///< 0 to 1: how soft its walls are
        double wet = 0.3, dry = 1; ///< levels of the room and of the sound itself
        double high_pass = 0; ///< 0 to 1: keeps low sounds out of the room
    };
    explicit Reverb(const Settings& settings);
    void apply(std::span<float> stereo) override;

private:
    static constexpr int COUNT = 8;
    struct Delay {
        std::vector<float> past;
        std::size_t place = 0;
        float soft = 0; ///< the delayed sound, softened by the walls
    };
    std::array<Delay, COUNT> _delays;
    PassFilter _high_pass;
    std::vector<float> _room;
    const float _wet, _dry, _damping, _feedback;
};
