#pragma once
#include <memory>
#include <span>
#include <vector>

/// Changes all sounds of a bus. It runs on the thread that feeds the sound card, so it must not wait, allocate memory
/// or read files. Prepare everything in the constructor.
class SoundEffect {
public:
    virtual ~SoundEffect() = default;
    /// `stereo` has up to 256 frames, with the left and right channel interleaved.
    virtual void apply(std::span<float> stereo) = 0;
};

using SoundEffects = std::vector<std::unique_ptr<SoundEffect>>;
