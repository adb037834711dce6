/*
 * Filters, compresses and echoes sound in place. The samples alternate between left and right, so
 * a block must hold whole frames. Each effect keeps its past samples or filter memory between
 * calls, which lets the sound continue seamlessly from block to block. The compressor also delays
 * the sound by two spans, to know a peak before it is heard.
 */
#include "engine/sound/effects.h"
#include "engine/sound/levels.h"
#include "engine/sound/voice.h"
#include <numbers>

// Filter ------------------------------------------------------------------------------------------------------------

/// A Butterworth filter, which is flat up to its edge.
PassFilter::PassFilter(Kind kind, double hertz, int steepness)
{
    // 12 gives one stage, 24 two; other values are rounded down to a multiple of 12 and kept
    // within that range.
    const int count = std::clamp(steepness / 12, 1, 2);
    const double angle = 2 * std::numbers::pi * std::clamp(hertz / Voice::MIX_RATE, 0.0001, 0.49);
    for (int i = 0; i < count; i++) {
        // The second sine is the damping: 0.707 for a single stage, 0.383 and 0.924 for two. The
        // stages differ so that together they stay flat up to the edge.
        const double width = std::sin(angle) * std::sin((2 * i + 1) * std::numbers::pi / (4 * count));
        const double scale = 1 / (1 + width);
        const double edge = kind == LOW ? 1 - std::cos(angle) : 1 + std::cos(angle);
        // `in` also weighs the sample before the last. The weights of the outputs already have
        // their sign, so `apply` only adds.
        _stages.push_back({.in = float(edge / 2 * scale),
            .in_1 = float((kind == LOW ? edge : -edge) * scale),
            .out_1 = float(2 * std::cos(angle) * scale),
            .out_2 = float((width - 1) * scale)});
    }
}

void PassFilter::apply(std::span<float> stereo)
{
    constexpr float NOTHING = 1e-20f; // processors are very slow with smaller numbers
    for (Stage& stage : _stages) {
        for (std::size_t i = 0; i < stereo.size(); i++) {
            float* memory = &stage.memory[2 * (i % 2)];
            const float in = stereo[i];
            const float out = stage.in * in + memory[0];
            // Needs the old `memory[1]`, so it must come before the next line.
            memory[0] = stage.in_1 * in + stage.out_1 * out + memory[1];
            memory[1] = stage.in * in + stage.out_2 * out;
            stereo[i] = out;
        }
        for (float& memory : stage.memory)
            memory = std::abs(memory) < NOTHING ? 0 : memory;
    }
}

// Compressor --------------------------------------------------------------------------------------------------------

Compressor::Compressor(const Settings& settings)
    : _settings(settings),
      _level(level_factor(settings.gain_db)),
      _next_level(_level)
{
}

void Compressor::apply(std::span<float> stereo)
{
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        const std::size_t at = 2 * std::size_t(_place);
        const float level = _level + (_next_level - _level) * float(_place) / SPAN;
        for (std::size_t side = 0; side < 2; side++) {
            // Both channels share one peak and one level, which keeps the stereo balance.
            _peak = std::max(_peak, std::abs(stereo[i + side]));
            const float coming = std::exchange(_coming[at + side], stereo[i + side]);
            stereo[i + side] = std::exchange(_heard[at + side], coming) * level;
        }
        if (++_place == SPAN)
            _next_span();
    }
}

/// The level is reached before a loud span begins. Otherwise, each "b" after a pause would pop.
void Compressor::_next_span()
{
    // With the default settings, a peak of 1 (0 dB) is 20 dB over the threshold. Once smoothed, a
    // ratio of 4 lowers it by 20 * (1 - 1/4) = 15 dB.
    const float excess = float(std::max(decibels(_peak) - _settings.threshold_db, 0.0));
    const double pace = excess > _excess ? _settings.attack : _settings.release;
    _excess += (excess - _excess) * float(1 - std::exp(-double(SPAN) / Voice::MIX_RATE / std::max(pace, 1e-6)));
    // Starting where the last ramp ended avoids a jump in the level.
    _level = _next_level;
    _next_level = level_factor(_settings.gain_db - _excess * (1 - 1 / std::max(_settings.ratio, 1.0)));
    _peak = 0;
    _place = 0;
}

// Echo --------------------------------------------------------------------------------------------------------------

Echo::Echo(const std::vector<Tap>& taps)
{
    std::size_t longest = 1;
    for (const Tap& tap : taps) {
        const float level = level_factor(tap.decibels);
        const auto delay = std::size_t(std::clamp(tap.seconds, 0.001, 10.0) * Voice::MIX_RATE);
        // A pan of 0.5 gives left 0.5 and right 1: the far side gets weaker, the near one never
        // louder.
        _lines.push_back(
            {2 * delay, level * float(std::min(1 - tap.pan, 1.0)), level * float(std::min(1 + tap.pan, 1.0))});
        longest = std::max(longest, delay);
    }
    // One frame more than the longest delay, or that tap would read the frame just written.
    _past.resize(2 * longest + 2);
}

void Echo::apply(std::span<float> stereo)
{
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        // Stored before the taps are added, so echoes aren't repeated themselves.
        _past[_place] = stereo[i];
        _past[_place + 1] = stereo[i + 1];
        for (const Line& line : _lines) {
            // Wraps around: with 8 samples and a delay of 6, place 0 reads from 2, three frames
            // back.
            const std::size_t from = _place >= line.delay ? _place - line.delay : _place + _past.size() - line.delay;
            stereo[i] += _past[from] * line.left;
            stereo[i + 1] += _past[from + 1] * line.right;
        }
        _place = _place + 2 < _past.size() ? _place + 2 : 0;
    }
}
