#pragma once
#include "game/table/board/camera/camera_tuning.h"
#include <cstdint>

class Camera;

/// Jolts that add up and die away.
class CameraShake {
public:
    explicit CameraShake(const CameraTuning& tuning);
    void add(float trauma);
    void stop() { _trauma = 0; }
    /// False when it has come to rest.
    bool advance(float seconds);
    /// Moves and turns a camera that has just been placed.
    void apply(Camera& camera) const;

private:
    const CameraTuning& _tuning;
    std::uint32_t _seed;
    float _trauma = 0; ///< 0 to 1
    float _time = 0;
};
