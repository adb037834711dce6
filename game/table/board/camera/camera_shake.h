#pragma once
#include "game/table/board/camera/camera_tuning.h"
#include <cstdint>

class Camera;

/// Shakes the camera. Shocks add up and fade away.
class CameraShake {
public:
    explicit CameraShake(const CameraTuning& tuning);
    void add(float trauma);
    void stop() { _trauma = 0; }
    /// Returns false once the camera has come to rest.
    bool advance(float seconds);
    /// Shifts and rotates a camera that has just been positioned.
    void apply(Camera& camera) const;

private:
    const CameraTuning& _tuning;
    std::uint32_t _seed;
    float _trauma = 0; ///< 0 to 1
    float _time = 0;
};
