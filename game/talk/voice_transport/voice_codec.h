#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// How a voice travels: 16,000 samples a second, 20 milliseconds in each packet, one byte for each sample (G.711 µ-law)
/// behind a head of four: version, flags, and the packet's number with its low byte first.
namespace VoiceCodec {

inline constexpr int SAMPLE_RATE = 16'000;
inline constexpr int FRAME_SAMPLES = 320;
inline constexpr double FRAME_SEC = double(FRAME_SAMPLES) / SAMPLE_RATE;
inline constexpr std::size_t HEADER_SIZE = 4, PACKET_SIZE = HEADER_SIZE + FRAME_SAMPLES;
inline constexpr std::size_t MOST_SAMPLES = 4 * FRAME_SAMPLES; ///< that a packet from elsewhere may hold
inline constexpr int PACKET_VERSION = 1;
inline constexpr int FLAG_END = 1; ///< the player has stopped talking
inline constexpr double SILENCE_DB = -100;

using Samples = std::vector<float>; ///< from -1 to 1

/// Readies what all others need, so that the first packet does not wait for it.
void warm_up();

std::string build_packet(int seq, int flags, std::span<const float> samples);
struct Packet {
    int seq = 0; ///< 0 to 65535, then from 0 again
    int flags = 0;
    Samples samples;
};
/// Nothing when it is none of ours.
std::optional<Packet> parse_packet(std::string_view packet);
/// How many packets `a` comes after `b`; negative when it comes before.
int seq_diff(int a, int b);

/// How loud it is: 0 is as loud as can be.
double level_db(std::span<const float> samples);
/// The same for the eye, from 0 to 1.
double db_to_meter(double db);

/// Brings stereo sound of any rate to another one, block by block, as if it were one piece.
class Resampler {
public:
    Resampler(double from_rate, double to_rate) : _ratio(from_rate / to_rate) { }
    /// `stereo`: left and right stand side by side.
    Samples push(std::span<const float> stereo);
    void reset() { _place = _last = 0; }
    double place() const { return _place; }

private:
    const double _ratio;
    double _place = 0; ///< of the next sample in the block to come; -1 is the last one of the block before
    float _last = 0;
};

}
