/*
 * Writes each frame into a ring of the latest 8192 and reads it back at a position that moves by
 * the scale per frame. When that position comes too near to the newest frame or falls too far
 * behind, _leap moves it to a similar place, and apply fades from the old position to the new one.
 * Positions keep counting up and are wrapped only to index the ring.
 */
#include "engine/sound/pitch_shift.h"
#include "engine/sound/interpolation.h"
#include <algorithm>
#include <cmath>

PitchShift::PitchShift(double scale) : _scale(std::clamp(scale, 0.5, 2.0)), _past(2 * PAST) { }

void PitchShift::apply(std::span<float> stereo)
{
    if (_scale == 1)
        return;
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        const std::size_t place = 2 * std::size_t(_written % PAST);
        _past[place] = stereo[i];
        _past[place + 1] = stereo[i + 1];
        _written++;
        _reader += _scale;
        _read(_reader, stereo[i], stereo[i + 1]);
        // No leap starts during a fade. At scale 2 the old position gains 512 frames meanwhile,
        // which NEAREST leaves room for.
        if (_fading > 0) {
            float left = 0, right = 0;
            _former += _scale;
            _read(_former, left, right);
            // Falls from 1 to 1/512, so the first frame after a leap is still entirely the old
            // one.
            const float share = float(_fading--) / SEAM;
            stereo[i] += (left - stereo[i]) * share;
            stereo[i + 1] += (right - stereo[i + 1]) * share;
        } else if (const double behind = double(_written) - _reader; behind < NEAREST || behind > FARTHEST)
            _leap();
    }
}

void PitchShift::_read(double place, float& left, float& right) const
{
    const auto whole = std::int64_t(place);
    const Neighbours neighbours(float(place - double(whole)));
    float samples[8];
    // Place 100.25 takes frames 99 to 102 and the fraction 0.25.
    for (int i = 0; i < 4; i++)
        std::copy_n(&_past[2 * std::size_t((whole - 1 + i) % PAST)], 2, &samples[2 * i]);
    left = neighbours.of(samples, 2);
    right = neighbours.of(samples + 1, 2);
}

/// Returns how similar the waves at both places are.
float PitchShift::_similarity(std::int64_t first, std::int64_t second, int stride) const
{
    // The tiny start value avoids a division by zero in silence. The energy of the first place is
    // left out, as it is the same for all candidates.
    float product = 0, energy = 1e-9f;
    for (int i = 0; i < SEAM; i += stride) {
        const float* a = &_past[2 * std::size_t((first + i) % PAST)];
        const float* b = &_past[2 * std::size_t((second + i) % PAST)];
        const float other = b[0] + b[1];
        product += (a[0] + a[1]) * other;
        energy += other * other;
    }
    return product / std::sqrt(energy);
}

void PitchShift::_leap()
{
    const auto start = std::int64_t(_reader);
    const std::int64_t goal = start + (_scale < 1 ? LEAP : -LEAP);
    std::int64_t best = goal;
    // A coarse pass in steps of 8, then a fine one around its best place: 121 and 17 comparisons
    // instead of 961.
    for (const auto& [reach, stride] : {std::pair(SEARCH, 8), std::pair(8, 1)}) {
        const std::int64_t middle = best;
        float highest = -1e9f;
        for (std::int64_t place = middle - reach; place <= middle + reach; place += stride)
            if (const float similarity = _similarity(start, place, stride > 1 ? 8 : 4); similarity > highest) {
                highest = similarity;
                best = place;
            }
    }
    _former = _reader;
    _reader += double(best - start);
    _fading = SEAM;
}
