/*
 * Sends a filtered copy of the sound through eight delays of different lengths and mixes their
 * outputs back into them, which gives a dense tail that dies away. The filter works on the copy,
 * so the dry sound keeps its low tones.
 */
#include "engine/sound/reverb.h"

// A room_size of 0 to 1 gives a feedback of 0.6 to 0.97. It must stay below 1, or the tail would
// not die away.
Reverb::Reverb(const Settings& settings)
    : _high_pass(PassFilter::HIGH, 20 + 900 * settings.high_pass),
      _room(2 * 256),
      _wet(float(settings.wet)),
      _dry(float(settings.dry)),
      _damping(float(0.6 * settings.damping)),
      _feedback(float(0.6 + 0.37 * settings.room_size))
{
    constexpr int FRAMES[COUNT] = {1187, 1433, 1657, 1907, 2153, 2411, 2677, 2939}; // no two resonate together
    for (int i = 0; i < COUNT; i++)
        _delays[std::size_t(i)].past.resize(std::size_t(FRAMES[i]));
}

/// The left channel goes into every other delay, the right one into the rest. The output of each is fed back into all.
void Reverb::apply(std::span<float> stereo)
{
    // Holds 512 samples, so more than 256 frames at once would be out of range.
    const auto room = std::span(_room).first(stereo.size());
    std::ranges::copy(stereo, room.begin());
    _high_pass.apply(room);
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        float out[COUNT], sum = 0, heard[2] = {0, 0};
        for (std::size_t line = 0; line < COUNT; line++) {
            Delay& delay = _delays[line];
            delay.soft += (1 - _damping) * (delay.past[delay.place] - delay.soft);
            out[line] = delay.soft * _feedback;
            sum += out[line];
            heard[line % 2] += line % 4 < 2 ? out[line] : -out[line];
        }
        // Needs a second loop, as each delay receives the sum of all outputs. Subtracting a
        // quarter of it keeps their total energy: eight outputs of 1 become eight of -1.
        for (std::size_t line = 0; line < COUNT; line++) {
            Delay& delay = _delays[line];
            delay.past[delay.place] = 0.35f * room[i + line % 2] + out[line] - sum * (2.f / COUNT);
            delay.place = delay.place + 1 < delay.past.size() ? delay.place + 1 : 0;
        }
        stereo[i] = _dry * stereo[i] + _wet * heard[0];
        stereo[i + 1] = _dry * stereo[i + 1] + _wet * heard[1];
    }
}
