/*
 * Tests the parts that voice passes through on its way, each without a network or a real
 * microphone. Samples go into packets and back, levels go through the speech detector, numbered
 * packets through the jitter buffer, and written sound through the capture. Time is simulated: the
 * buffer is handed its clock as an argument, and the capture advances with the steps of a tree, so
 * the results don't depend on the speed of the machine. The expected numbers pin down thresholds
 * and limits, and have to change together with them.
 */
#include "engine/scene/worker.h"
#include "game/talk/voice_transport/voice_capture.h"
#include "game/talk/voice_transport/voice_jitter_buffer.h"
#include "game/talk/voice_transport/voice_vad.h"
#include "tests/engine/sound/ear.h"
#include <gtest/gtest.h>
#include <random>

using namespace VoiceCodec;

// Packets -----------------------------------------------------------------------------------------------------------

TEST(VoiceCodec, KeepsEachSampleWithinThePrecisionOfOneByte)
{
    // The steps of the code grow with the loudness, and so does the allowed error: 5 for a sample
    // near 0, but 105 for one of 3200.
    for (int sample = -32'600; sample <= 32'600; sample += 7) {
        const float exact = float(sample) / 32'767;
        const float heard = parse_packet(build_packet(0, 0, std::span(&exact, 1)))->samples[0] * 32'768;
        ASSERT_NEAR(heard, sample, std::abs(sample) / 32 + 5);
    }
    // Three bytes with their values in the standard.
    const auto example = parse_packet("\1..." + std::string("\x80\x7f\x10"));
    EXPECT_EQ(example->samples, (Samples{32'124.f / 32'768, 0, -15'996.f / 32'768}));
    const Samples loud{1, -1, 5, -5, std::nanf("")};
    // The header holds the version, the flags and the number, low byte first. Each is cut to its
    // field: 257 leaves the flag byte 1, and 65,543 - 65,536 leaves the number 7.
    const std::string packet = build_packet(65'543, 257, loud);
    EXPECT_EQ(packet.substr(0, 4), std::string("\1\1\7\0", 4));
    // Opposite samples differ only in the sign bit.
    EXPECT_EQ(packet[4] ^ packet[5], char(0x80));
    // Samples of 5 and -5 are limited to 1 and -1, and so give the same two bytes.
    EXPECT_EQ(packet.substr(4, 2), packet.substr(6, 2));
    EXPECT_EQ(parse_packet(packet)->samples[4], 0) << "NaN becomes silence";
}

TEST(VoiceCodec, RefusesForeignPackets)
{
    // Returns the number of samples in a packet of that many bytes, or -1 if it is refused. Four
    // bytes are the header, so 4 holds no sample and is refused, while 1284 holds the most
    // allowed, 1280.
    const auto size_of = [](std::size_t length, char version = 1) {
        const auto packet = parse_packet(std::string(1, version) + std::string(length - 1, 'x'));
        return packet ? int(packet->samples.size()) : -1;
    };
    EXPECT_EQ(size_of(4), -1);
    EXPECT_EQ(size_of(5), 1);
    EXPECT_EQ(size_of(1284), 1280);
    EXPECT_EQ(size_of(1285), -1);
    EXPECT_EQ(size_of(324, 2), -1);
    EXPECT_FALSE(parse_packet(""));
    // Numbers wrap at 65,536, so 0 comes one after 65,535. At exactly half the circle the distance
    // counts as negative.
    for (const auto& [a, b, distance] : {std::tuple(0, 65'535, 1), {65'535, 0, -1}, {32'768, 0, -32'768}, {7, 7, 0}})
        EXPECT_EQ(seq_diff(a, b), distance);
}

TEST(VoiceCodec, MeasuresAndResamplesWithoutSeams)
{
    EXPECT_EQ(level_db(Samples(320)), SILENCE_DB);
    EXPECT_EQ(level_db({}), SILENCE_DB);
    EXPECT_NEAR(level_db(Samples(320, -1)), 0, 1e-6);
    for (const auto& [db, meter] : {std::pair(-100.0, 0.0), {-30, 0.5}, {6, 1}})
        EXPECT_EQ(db_to_meter(db), meter);

    const auto sound = tone(300, 0.02, 48'000, 2);
    Resampler whole(48'000, 16'000), cut(48'000, 16'000);
    const Samples expected = whole.push(sound);
    EXPECT_EQ(expected.size(), 320u);
    // The input ended on a whole output sample, so no fraction of a step is carried over.
    EXPECT_EQ(whole.place(), 0);
    // Three input samples make one output sample, and 200 is not a multiple of 3. The second piece
    // therefore begins inside a step, and matches only if the resampler keeps its state, also
    // across the empty push.
    Samples heard = cut.push(std::span(sound).first(200));
    std::ranges::copy(cut.push({}), std::back_inserter(heard));
    std::ranges::copy(cut.push(std::span(sound).subspan(200)), std::back_inserter(heard));
    EXPECT_EQ(heard, expected);
}

// Speech detection --------------------------------------------------------------------------------------------------

TEST(VoiceVad, DetectsSpeechInNoise)
{
    VoiceVad vad;
    const auto hear = [&](double db, int frames) {
        for (int i = 0; i < frames; i++)
            vad.process_level(db);
        return vad.is_open();
    };
    // Before any sound is heard, the rows fit -40 - 16 * sensitivity + margin: 0.5 and 15 give -40
    // - 8 + 15 = -33. The last row stays set for the checks that follow.
    for (const auto& [sensitivity, margin, threshold] :
        {std::tuple(1.0, 0.0, -56.0), {0, 0, -40}, {0.5, 15, -33}, {0.5, 0, -48}}) {
        vad.sensitivity = sensitivity;
        vad.echo_margin_db = margin;
        EXPECT_EQ(vad.threshold_db(), threshold);
    }
    EXPECT_FALSE(hear(-48, 5)) << "the level must exceed the threshold";
    // Two loud frames in a row open the detector, and twenty quiet ones close it. A single loud
    // frame after 19 quiet ones starts that count again.
    EXPECT_FALSE(hear(-20, 1));
    EXPECT_TRUE(hear(-20, 1));
    EXPECT_TRUE(hear(-90, 19));
    EXPECT_TRUE(hear(-20, 1));
    EXPECT_FALSE(hear(-90, 20));

    vad.reset();
    // The noise floor follows quiet sound down, but stops at -80 although the level is -90. The
    // threshold sinks with it, from -48 to -52.
    hear(-90, 50);
    EXPECT_EQ(vad.noise_floor_db(), -80);
    EXPECT_EQ(vad.threshold_db(), -52);
    vad.reset();
    hear(-20, 50);
    EXPECT_EQ(vad.noise_floor_db(), -45);
    // Lasting loud sound is slowly taken for noise: these 50 frames raise the floor by 7.5 dB.
    hear(-20, 50);
    EXPECT_EQ(vad.noise_floor_db(), -37.5);
}

// The order of packets ----------------------------------------------------------------------------------------------

namespace {

// Fills each frame with the number of its packet, so that the played sound itself tells which
// packets came out and in which order. The clock moves only when a test changes it.
struct Jitter : VoiceJitterBuffer {
    void push(std::initializer_list<int> numbers, int flags = 0)
    {
        for (const int number : numbers)
            VoiceJitterBuffer::push(number, Samples(FRAME_SAMPLES, float(number)), flags, now);
    }
    /// Returns the numbers of the packets that are played.
    std::vector<int> pull(int fill = 0)
    {
        std::vector<int> numbers;
        for (const Samples& frame : VoiceJitterBuffer::pull(fill, now))
            numbers.push_back(int(frame[0]));
        return numbers;
    }
    std::int64_t now = 1000;
};
using Numbers = std::vector<int>;

}

TEST(VoiceJitterBuffer, WaitsForTheFirstThreeOrTheEnd)
{
    Jitter jitter;
    jitter.push({12, 11});
    EXPECT_EQ(jitter.pull(), Numbers());
    jitter.push({10});
    EXPECT_EQ(jitter.pull(), (Numbers{10, 11, 12}));
    EXPECT_TRUE(jitter.is_playing());
    EXPECT_EQ(jitter.pull(), Numbers());
    EXPECT_FALSE(jitter.is_playing()) << "the buffer is empty";
    jitter.push({13, 14});
    EXPECT_EQ(jitter.pull(), Numbers());
    // Two packets are too few to start at once, but they are played after a wait of 150 ms.
    jitter.now += 150;
    EXPECT_EQ(jitter.pull(), (Numbers{13, 14}));
    jitter.clear();
    jitter.push({15}, FLAG_END);
    EXPECT_EQ(jitter.pull(), Numbers{15});
    EXPECT_FALSE(jitter.is_playing());
}

TEST(VoiceJitterBuffer, SkipsMissingPacketsInTheEnd)
{
    Jitter jitter;
    jitter.push({17, 18, 19});
    jitter.pull();
    // Packet 20 is missing, and 22 comes twice but is played once.
    jitter.push({21, 25, 24, 22, 23, 22});
    // With 640 samples left to play there is still time for 20 to arrive. With 320 it is given up,
    // and four frames refill the output: 320 + 4 * 320 = 1600 samples. Packet 25 stays queued.
    EXPECT_EQ(jitter.pull(640), Numbers());
    EXPECT_EQ(jitter.pull(320), (Numbers{21, 22, 23, 24}));
    EXPECT_EQ(jitter.concealed, 1);
    jitter.push({20});
    EXPECT_EQ(jitter.dropped_late, 1);
    EXPECT_EQ(jitter.queued_frames(), 1);
}

TEST(VoiceJitterBuffer, IsBoundedAndFollowsARestartedSender)
{
    Jitter jitter;
    // The numbers run from 65,530 over the wrap to 9. The buffer holds 15 of these 16 packets and
    // gives up the oldest.
    for (int i = 0; i < 16; i++)
        jitter.push({(65'530 + i) % 65'536});
    EXPECT_EQ(jitter.dropped_overflow, 1);
    EXPECT_EQ(jitter.pull(), (Numbers{65'531, 65'532, 65'533, 65'534, 65'535}));
    EXPECT_EQ(jitter.pull(), (Numbers{0, 1, 2, 3, 4}));
    // Packets 5 to 9 are still waiting. A number so far ahead means a new sequence, so they are
    // discarded and only 400 remains.
    jitter.push({400});
    EXPECT_EQ(jitter.queued_frames(), 1);
}

TEST(VoiceJitterBuffer, SurvivesRandomPackets)
{
    std::mt19937 random(7);
    VoiceJitterBuffer jitter;
    std::int64_t now = 0;
    for (int i = 0; i < 200'000; i++) {
        // Most packets are short, but one in eight may exceed the longest allowed size. Most get
        // the right version byte below, as otherwise few would reach the buffer. The fixed seed
        // makes a failure repeatable.
        std::string packet(random() % 8 ? random() % 40 : random() % 1400, '\0');
        for (char& byte : packet)
            byte = char(random());
        if (!packet.empty() && random() % 8)
            packet[0] = 1;
        if (auto parsed = parse_packet(packet))
            jitter.push(parsed->seq, std::move(parsed->samples), parsed->flags, now);
        if (random() % 4 == 0)
            jitter.pull(int(random() % 2000), now);
        now += std::int64_t(random() % 20);
        ASSERT_LE(jitter.queued_frames(), VoiceJitterBuffer::MAX_QUEUED_FRAMES);
    }
}

// The microphone ----------------------------------------------------------------------------------------------------

namespace {

struct FakeMicrophone : Microphone {
    bool open(bool) override { return is_there; }
    void start(std::shared_ptr<SoundStream> stream) override { heard = stream; }
    void stop() override { heard = nullptr; }

    bool is_there = true;
    std::shared_ptr<SoundStream> heard;
};

struct Capture : testing::Test {
    Capture()
    {
        tree.start_service<Worker>(0);
        capture.frame_captured.connect([this](const Samples& frame, double db) {
            frames.push_back(frame);
            level = db;
        });
        capture.no_signal_detected.connect([this] { reports++; });
    }
    void hear(const std::vector<float>& sound)
    {
        microphone->heard->write(sound);
        capture.poll();
    }
    Tree tree;
    // Has to be declared before capture, whose initializer uses it.
    std::shared_ptr<FakeMicrophone> microphone = std::make_shared<FakeMicrophone>();
    VoiceCapture capture{microphone};
    std::vector<Samples> frames;
    double level = 0;
    int reports = 0;
};

}

TEST_F(Capture, DividesTheSoundIntoEvenFrames)
{
    capture.poll();
    capture.start();
    capture.start();
    // At 48 kHz, 2100 samples become 700 at 16 kHz: two frames of 320 and a rest of 60. The next
    // 780 add 260, which completes the third frame.
    hear(std::vector<float>(2100));
    EXPECT_EQ(frames.size(), 2u);
    hear(std::vector<float>(780));
    EXPECT_EQ(frames.size(), 3u) << "60 samples were left over";
    // Plays a second of the tone and returns the level of the last frame, when the level has had
    // time to settle.
    const auto loudness = [&](float volume, double gain, double hertz = 440) {
        capture.set_gain(gain);
        for (int i = 0; i < 10; i++) {
            auto sound = tone(hertz, 0.1, 48'000);
            std::ranges::for_each(sound, [&](float& sample) { sample *= volume; });
            hear(sound);
        }
        return level;
    };
    const double soft = loudness(0.02f, 1);
    EXPECT_NEAR(soft, -43, 1);
    EXPECT_NEAR(loudness(0.02f, 2), soft + 6, 0.5);
    // Ten times the volume adds 20 dB, and a gain of 0 takes away only 40.
    EXPECT_NEAR(loudness(0.2f, 0), soft + 20 - 40, 1) << "the sound never gets completely silent";
    EXPECT_LT(loudness(2, 1) - soft, 35) << "a shout is not much louder than a whisper";
    EXPECT_LT(loudness(0.02f, 1, 40), soft - 12) << "low frequencies are filtered out";
    EXPECT_TRUE(capture.has_heard_signal());
}

TEST_F(Capture, ReportsASilentMicrophoneOnce)
{
    capture.start();
    // Each step passes 20 ms and delivers 20 ms of silence, so that the clock and the sound stay
    // together.
    const auto wait = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.02) {
            tree.step(0.02);
            hear(std::vector<float>(960));
        }
    };
    wait(2.4);
    EXPECT_EQ(reports, 0);
    wait(3);
    EXPECT_EQ(reports, 1);
    capture.stop();
    EXPECT_EQ(microphone->heard, nullptr);
    capture.start();
    // Once a tone has been heard, the silence after it is not reported.
    hear(tone(300, 0.1, 48'000));
    wait(3);
    EXPECT_EQ(reports, 1);

    capture.stop();
    microphone->is_there = false;
    EXPECT_FALSE(capture.start().result());
    EXPECT_FALSE(capture.is_active());
}

TEST_F(Capture, SendsAToneWithoutAMicrophone)
{
    capture.test_tone_hz = 440;
    capture.start();
    std::vector<float> heard;
    for (int i = 0; i < 75; i++) {
        tree.step(0.02);
        capture.poll();
    }
    for (const Samples& frame : frames)
        heard.push_back(float(level_db(frame)));
    // 75 steps are 1.5 s, of which rounding may leave one frame unfinished. The tone still sounds
    // at 0.8 s and pauses at 1.2 s.
    ASSERT_GE(heard.size(), 74u);
    EXPECT_GT(heard[40], -20);
    EXPECT_LT(heard[60], -60);
}
