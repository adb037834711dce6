#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The format of voices on the network: 16,000 samples a second, 20 milliseconds in each packet, and one byte for each
/// sample (G.711 µ-law). The header has four bytes: version, flags, and the packet's number with its low byte first.
namespace VoiceCodec {

inline constexpr int SAMPLE_RATE = 16'000;
inline constexpr int FRAME_SAMPLES = 320;
inline constexpr double FRAME_SEC = double(FRAME_SAMPLES) / SAMPLE_RATE;
inline constexpr std::size_t HEADER_SIZE = 4, PACKET_SIZE = HEADER_SIZE + FRAME_SAMPLES;
inline constexpr std::size_t MOST_SAMPLES = 4 * FRAME_SAMPLES; ///< that a received packet may have
inline constexpr int PACKET_VERSION = 1;
inline constexpr int FLAG_END = 1; ///< the player has stopped talking
inline constexpr double SILENCE_DB = -100;

using Samples = std::vector<float>; ///< from -1 to 1

/// Prepares the tables for the other functions, so that the first packet isn't delayed.
void warm_up();

std::string build_packet(int seq, int flags, std::span<const float> samples);
struct Packet {
    int seq = 0; ///< 0 to 65535, then from 0 again
    int flags = 0;
    Samples samples;
};
/// Returns nothing if it isn't a valid packet.
std::optional<Packet> parse_packet(std::string_view packet);
/// Returns how many packets `a` is after `b`. Negative if it is before.
int seq_diff(int a, int b);

/// Returns the level in decibels. 0 is the loudest possible.
double level_db(std::span<const float> samples);
/// Converts decibels for level meters, which show 0 to 1.
double db_to_meter(double db);

/// Converts stereo sound to mono with another sample rate, block by block, without gaps between the blocks.
class Resampler {
public:
    Resampler(double from_rate, double to_rate) : _ratio(from_rate / to_rate) { }
    /// `stereo` has left and right samples in turn.
    Samples push(std::span<const float> stereo);
    void reset() { _place = _last = 0; }
    double place() const { return _place; }

private:
    const double _ratio;
    double _place = 0; ///< of the next sample in the next block; -1 is the last sample of the block before
    float _last = 0;
};

}
