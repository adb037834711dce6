#include "engine/sound/limiter.h"
#include "engine/sound/levels.h"

Limiter::Limiter(double most_decibels) : _most(level_factor(most_decibels)) { }

void Limiter::apply(std::span<float> stereo)
{
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        const std::size_t at = 2 * std::size_t(_place);
        const float level = _level + (_next_level - _level) * float(_place) / SPAN;
        for (std::size_t side = 0; side < 2; side++) {
            _arriving[at + side] = stereo[i + side];
            _peak = std::max(_peak, std::abs(stereo[i + side]));
            stereo[i + side] = _heard.sound[at + side] * level;
        }
        if (++_place == SPAN)
            _next_span();
    }
}

/// The level changes linearly within a span, so nothing is too loud if both of its ends are low enough.
void Limiter::_next_span()
{
    constexpr float RECOVERY = 0.02f; // share of the way back up per span; most of it takes some 100 milliseconds
    _heard = _coming;
    _coming = {_arriving, _peak > _most ? _most / _peak : 1};
    _level = _next_level;
    _next_level = std::min({_level + (1 - _level) * RECOVERY, _heard.highest_level, _coming.highest_level});
    _peak = 0;
    _place = 0;
}
