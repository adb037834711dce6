#pragma once
#include <memory>
#include <span>
#include <vector>

/// Changes all that sounds on a bus. It runs on the thread that feeds the sound card: it waits for nothing, allocates
/// nothing and reads no file. What it needs, it gets when it is made.
class SoundEffect {
public:
    virtual ~SoundEffect() = default;
    /// `stereo`: left and right stand side by side. Any number of frames, 256 at most.
    virtual void apply(std::span<float> stereo) = 0;
};

using SoundEffects = std::vector<std::unique_ptr<SoundEffect>>;
