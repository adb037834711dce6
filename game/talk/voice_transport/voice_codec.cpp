/*
 * Converts voice samples to network packets and back, measures their level and changes their
 * sample rate. Each sample becomes one byte through tables that are computed once, at the first
 * use or by `warm_up()`. The sender's path is `Resampler::push()`, then `build_packet()`, and the
 * receiver's is `parse_packet()`. Packet numbers wrap after 65535, so they have to be compared
 * with `seq_diff()`.
 */
#include "game/talk/voice_transport/voice_codec.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace VoiceCodec {

static constexpr int BIAS = 132, CLIP = 32'635;

// Stores the sign, the position of the highest bit and the four bits after it, all inverted. For
// 1000, the magnitude is 1132, the exponent 3 and the mantissa 1, which gives 49, inverted 206.
// `BIAS` makes the magnitude at least 132, so the exponent is never negative, and `CLIP` keeps it
// at 7 or less.
static std::uint8_t _encoded(int sample)
{
    const int magnitude = std::min(std::abs(sample), CLIP) + BIAS;
    const int exponent = std::bit_width(unsigned(magnitude)) - 8;
    const int mantissa = (magnitude >> (exponent + 3)) & 15;
    return std::uint8_t(~((sample < 0 ? 128 : 0) | exponent << 4 | mantissa));
}

// Returns the middle of the range that shares a byte: 206 becomes (8 + 132) * 8 - 132 = 988, where
// 1000 was encoded.
static float _decoded(int byte)
{
    const int code = ~byte;
    const int magnitude = (((code & 15) * 8 + BIAS) << (code >> 4 & 7)) - BIAS;
    return float(code & 128 ? -magnitude : magnitude) / 32'768;
}

namespace {

struct Tables {
    Tables()
    {
        for (int i = 0; i < int(bytes.size()); i++)
            bytes[std::size_t(i)] = _encoded(i - 32'768);
        for (int i = 0; i < int(values.size()); i++)
            values[std::size_t(i)] = _decoded(i);
    }
    std::array<std::uint8_t, 65'536> bytes; ///< indexed by sample, from the lowest
    std::array<float, 256> values;
};

}

static const Tables& _tables()
{
    static const Tables TABLES;
    return TABLES;
}

void warm_up()
{
    _tables();
}

std::string build_packet(int seq, int flags, std::span<const float> samples)
{
    std::string packet{char(PACKET_VERSION), char(flags), char(seq), char(seq >> 8)};
    packet.resize(HEADER_SIZE + samples.size());
    const auto& bytes = _tables().bytes;
    std::ranges::transform(samples, packet.begin() + HEADER_SIZE, [&](float sample) {
        // NaN would pass through `clamp`, and converting it to an integer is undefined. The limits
        // keep the index within the table, from 0 to 65535.
        const float scaled = std::isnan(sample) ? 0 : std::clamp(sample * 32'767, -32'768.f, 32'767.f);
        return char(bytes[std::size_t(int(scaled) + 32'768)]);
    });
    return packet;
}

std::optional<Packet> parse_packet(std::string_view packet)
{
    const auto byte = [&](std::size_t i) { return int(std::uint8_t(packet[i])); };
    // The size is checked before `byte(0)` reads anything. A header without samples is refused
    // too.
    if (packet.size() <= HEADER_SIZE || packet.size() > HEADER_SIZE + MOST_SAMPLES || byte(0) != PACKET_VERSION)
        return {};
    Packet parsed{byte(2) | byte(3) << 8, byte(1), Samples(packet.size() - HEADER_SIZE)};
    const auto& values = _tables().values;
    std::ranges::transform(
        packet.substr(HEADER_SIZE), parsed.samples.begin(), [&](char sample) { return values[std::uint8_t(sample)]; });
    return parsed;
}

// Takes the shorter way around the circle of numbers: for 2 and 65535 the result is 3, not -65533.
int seq_diff(int a, int b)
{
    return ((a - b + 32'768) & 65'535) - 32'768;
}

double level_db(std::span<const float> samples)
{
    double energy = 0;
    for (const float sample : samples)
        energy += double(sample) * sample;
    const double mean = samples.empty() ? 0 : std::sqrt(energy / double(samples.size()));
    // 0.00001 is exactly -100 decibels, so the level doesn't jump at the limit, and the logarithm
    // never gets 0.
    return mean > 0.00001 ? 20 * std::log10(mean) : SILENCE_DB;
}

double db_to_meter(double db)
{
    return std::clamp((db + 60) / 60, 0.0, 1.0);
}

Samples Resampler::push(std::span<const float> stereo)
{
    const int count = int(stereo.size() / 2);
    if (count == 0)
        return {};
    const auto mono = [&](int i) {
        return i < 0 ? _last : (stereo[2 * std::size_t(i)] + stereo[2 * std::size_t(i) + 1]) / 2;
    };
    Samples out;
    out.reserve(std::size_t(count / _ratio) + 2);
    // Each result is interpolated between two neighbours, so the last sample has to wait for the
    // next block. With a ratio of 3 and a block of 4, `_place` goes from 0 to 3 and stops. It then
    // becomes -1, which is `_last` in the next block.
    for (; _place < count - 1; _place += _ratio) {
        const int before = int(std::floor(_place));
        const float a = mono(before), b = mono(before + 1);
        out.push_back(a + (b - a) * float(_place - before));
    }
    _place -= count;
    _last = mono(count - 1);
    return out;
}

}
