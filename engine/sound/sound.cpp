/*
 * Decodes a whole file into 16-bit samples and fades both ends, so that the result can be played
 * from memory.
 */
#include "engine/sound/sound.h"
#include "engine/files/assets.h"
#include "engine/sound/vorbis_reader.h"
#include <cmath>

/// Fades the sound in and out, as a wave that is cut off anywhere clicks.
static void _soften_ends(Sound& sound)
{
    // That is 96 frames at 48,000 per second. Half the length is the limit, so the two fades never
    // overlap, and an empty sound skips the loop and its division.
    const int span = std::min(sound.rate / 500, sound.length() / 2); // 2 milliseconds
    for (int i = 0; i < span; i++)
        for (int channel = 0; channel < sound.channels; channel++)
            for (const int frame : {i, sound.length() - 1 - i}) {
                std::int16_t& sample = sound.samples[std::size_t(frame * sound.channels + channel)];
                sample = std::int16_t(sample * i / span);
            }
}

std::shared_ptr<const Sound> load_sound(std::string_view path)
{
    const auto reader = assets::exists(path) ? VorbisReader::open(assets::path_of(path)) : nullptr;
    if (!reader)
        return nullptr;
    auto sound = std::make_shared<Sound>(reader->rate(), reader->channels());
    sound->samples.reserve(std::size_t(reader->length()) * std::size_t(reader->channels()));
    std::vector<float> part(4096);
    while (const int count = reader->read(part))
        for (int i = 0; i < count * reader->channels(); i++)
            sound->samples.push_back(std::int16_t(std::lround(std::clamp(part[std::size_t(i)], -1.f, 1.f) * 32767)));
    _soften_ends(*sound);
    return sound;
}
