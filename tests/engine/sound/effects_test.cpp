/*
 * Sends synthetic tones and clicks through sound effects and compares level, pitch and timing with
 * calculated values. changed() plays a mono signal as stereo through one effect, and gain() builds
 * on it to measure a change in decibels. The last test lets a second thread play on a bus while
 * the effects are being replaced.
 */
#include "engine/sound/pitch_shift.h"
#include "engine/sound/reverb.h"
#include "tests/engine/sound/ear.h"
#include <gtest/gtest.h>
#include <thread>

namespace {

/// Returns the result of an effect, applied in portions as the mixer does.
Ear::Log changed(SoundEffect&& effect, const std::vector<float>& left)
{
    Ear::Log heard;
    std::vector<float> stereo;
    for (const float sample : left)
        stereo.insert(stereo.end(), 2, sample);
    // 512 values are 256 stereo pairs. The effect must carry its state from one portion to the
    // next, and the last portion may be shorter.
    for (std::size_t done = 0; done < stereo.size(); done += 512)
        effect.apply(std::span(stereo).subspan(done, std::min<std::size_t>(512, stereo.size() - done)));
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        heard.left.push_back(stereo[i]);
        heard.right.push_back(stereo[i + 1]);
    }
    return heard;
}
/// Returns how much louder a steady tone becomes, in decibels.
double gain(SoundEffect&& effect, double frequency, float level = 1)
{
    auto sound = tone(frequency, 0.5, SoundMix::RATE);
    for (float& sample : sound)
        sample *= level;
    // The first 0.3 s are left out so that the effect can settle. The tone itself peaks at 0.5 *
    // level, so an unchanged tone gives 0 dB.
    return decibels(changed(std::move(effect), sound).peak(0.3, 0.5) / (0.5 * level));
}

}

TEST(SoundEffects, FiltersPassTheRightFrequencies)
{
    // Steepness is in decibels per octave: 4000 Hz is two octaves above the edge of 1000 Hz, so 12
    // gives -24 dB and 24 gives -48 dB. The edge itself is where 3 dB are lost.
    const struct {
        PassFilter::Kind kind;
        double edge;
        int steepness;
        double frequency, gain;
    } CASES[] = {
        {PassFilter::LOW, 1000, 12, 100, 0},
        {PassFilter::LOW, 1000, 12, 1000, -3},
        {PassFilter::LOW, 1000, 12, 4000, -24},
        {PassFilter::LOW, 1000, 24, 4000, -48},
        {PassFilter::HIGH, 1000, 12, 8000, 0},
        {PassFilter::HIGH, 1000, 12, 250, -24},
        {PassFilter::HIGH, 1000, 24, 250, -48},
    };
    for (const auto& [kind, edge, steepness, frequency, expected] : CASES)
        EXPECT_NEAR(gain(PassFilter(kind, edge, steepness), frequency), expected, 1) << kind << " " << frequency;
}

TEST(SoundEffects, ACompressorEvensOutSpeech)
{
    // A ratio of 4 keeps a quarter of what exceeds the threshold: 14 dB too much lose 14 * 0.75 =
    // 10.5 dB and gain 6, which makes -4.5 dB.
    const Compressor::Settings settings{.threshold_db = -20, .ratio = 4, .gain_db = 6};
    EXPECT_NEAR(gain(Compressor(settings), 440, 0.02f), 6, 0.5) << "-40 dB is below the threshold";
    EXPECT_NEAR(gain(Compressor(settings), 440, 1), 6 - 14 * 0.75, 1) << "-6 dB exceeds the threshold by 14";
    std::vector<float> word(1000);
    // The tone is appended to 1000 silent samples. A compressor that reacts late would let its
    // start through too loudly, and peak() includes that start.
    std::ranges::copy(tone(440, 0.1, SoundMix::RATE), std::back_inserter(word));
    EXPECT_NEAR(decibels(changed(Compressor(settings), word).peak() / 0.5), 6 - 14 * 0.75, 1)
        << "also at the beginning of a sound";
}

TEST(SoundEffects, AnEchoRepeatsEachSound)
{
    std::vector<float> clap(SoundMix::RATE / 2);
    clap[0] = 1;
    // Each echo has a delay in seconds, a level in decibels and a side: -0.25 keeps the left at
    // full level and lowers the right to 0.75.
    const Ear::Log heard = changed(Echo({{0.11, -13, -0.25}, {0.23, -20, 0.25}}), clap);
    const auto at = [&](const std::vector<float>& side, double seconds) {
        return side[std::size_t(std::lround(seconds * SoundMix::RATE))];
    };
    EXPECT_EQ(heard.left[0], 1);
    EXPECT_NEAR(at(heard.left, 0.11), level_factor(-13), 1e-4);
    EXPECT_NEAR(at(heard.right, 0.11), 0.75 * level_factor(-13), 1e-4);
    EXPECT_NEAR(at(heard.right, 0.23), level_factor(-20), 1e-4);
    EXPECT_EQ(std::ranges::count_if(heard.left, [](float sample) { return sample != 0; }), 3);
}

TEST(SoundEffects, ReverbDecays)
{
    auto sound = tone(440, 0.2, SoundMix::RATE);
    sound.resize(5 * SoundMix::RATE);
    const Ear::Log heard = changed(Reverb({.room_size = 0.45, .wet = 0.3}), sound);
    EXPECT_GT(heard.peak(0, 0.2), 0.4);
    EXPECT_LT(heard.peak(0, 0.2), 1);
    EXPECT_GT(heard.peak(0.3, 0.4), 0.01);
    EXPECT_LT(heard.peak(0.8, 0.9), 0.3 * heard.peak(0.3, 0.4));
    EXPECT_LT(heard.peak(4, 5), 1e-5);
}

TEST(SoundEffects, APitchShiftKeepsTheSpeedWithoutClicks)
{
    for (const double scale : {0.9, 0.5, 1.3}) {
        const Ear::Log heard = changed(PitchShift(scale), tone(200, 3, SoundMix::RATE));
        EXPECT_NEAR(heard.frequency(0.2, 2.9), 200 * scale, 1) << scale;
        EXPECT_NEAR(heard.peak(0.2, 3), 0.5, 0.02) << scale;
        // Even the lowest result, 100 Hz, has two periods in 20 ms, so a window without a high
        // peak means a gap in the sound.
        for (double second = 0.2; second < 2.9; second += 0.02)
            EXPECT_GT(heard.peak(second, second + 0.02), 0.4) << scale;
    }
}

namespace {

/// Stores its number whenever it is applied.
struct NumberedEffect : SoundEffect {
    NumberedEffect(int number, std::atomic<int>& applied) : number(number), applied(applied) { }
    void apply(std::span<float>) override { applied = number; }
    const int number;
    std::atomic<int>& applied;
};

}

TEST(SoundBus, AppliesTheLatestEffectsHoweverFastTheyChange)
{
    SoundBus bus("Voice");
    std::atomic<int> applied = 0;
    std::atomic<bool> is_over = false;
    std::thread mixing([&] {
        float sound[2]{}, mix[2]{};
        for (; !is_over; std::this_thread::yield()) // both threads may share a processor
            bus.play(sound, mix, true);
    });
    // Three of four numbers are replaced at once and may never be applied, but every fourth must
    // arrive within 5 s. 20,000 is divisible by 4, so the final effects are awaited too. A timeout
    // sets is_over, which ends the loops of both threads.
    for (int number = 1; number <= 20'000 && !is_over; number++) {
        SoundEffects effects;
        effects.push_back(std::make_unique<NumberedEffect>(number, applied));
        bus.set_effects(std::move(effects));
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        for (; number % 4 == 0 && applied != number && !is_over; std::this_thread::yield())
            is_over = std::chrono::steady_clock::now() > deadline;
    }
    EXPECT_FALSE(is_over) << "the last effects to be applied were " << applied;
    // The thread uses local variables by reference, so it has to end before they do.
    is_over = true;
    mixing.join();
}
