/*
 * Tests the voice transport of one game against fake connections and a fake microphone. Signals go
 * in through receive_signal(), packets through the arriving list of a wire, and sound through the
 * microphone's stream; each step of the tree then lets the transport work on them. What it reports
 * is gathered in one string with times in whole seconds, so a single comparison checks the events,
 * their order and their moments. Reading that string or the sent packets also empties them, so
 * each check sees only what is new.
 */
#include "engine/scene/worker.h"
#include "game/talk/voice_transport/voice_transport_webrtc.h"
#include "tests/talk/voice_transport/wires.h"
#include <gtest/gtest.h>

namespace {

struct QuietMicrophone : Microphone {
    bool open(bool) override
    {
        // Opening again ends the loss, as if another microphone had been found.
        is_unplugged = false;
        return is_there;
    }
    void start(std::shared_ptr<SoundStream> stream) override { heard = stream; }
    void stop() override { heard = nullptr; }
    bool is_lost() const override { return is_unplugged; }
    bool is_there = true, is_unplugged = false;
    std::shared_ptr<SoundStream> heard;
};

/// The voice transport of one game. The test plays the other ends of its connections.
struct Transport : testing::Test {
    Transport()
    {
        tree.start_service<Worker>(0);
        auto instance = std::make_unique<Wires>();
        // The transport owns the wires; this pointer only lets the test look at them, and is valid
        // as long as the transport lives.
        wires = instance.get();
        transport = &tree.start_service<VoiceTransportWebRTC>(std::move(instance), microphone);
        transport->signal_out.connect([this](const std::string& to, const std::string& kind, const Json& data) {
            told += fmt::format("{}@{:.0f} ", kind == "hello" ? kind + to : kind, seconds());
            last = data;
        });
        transport->error_raised.connect(
            [this](const std::string& code) { told += fmt::format("{}@{:.0f} ", code, seconds()); });
        transport->speaking_changed.connect(
            [this](const std::string& id, bool speaking) { told += id + (speaking ? " speaks " : " is silent "); });
    }
    double seconds() { return double(tree.clock().milliseconds() - joined_at) / 1000; }
    void join(const char* self, std::vector<std::string> others)
    {
        // Set before joining, because the first hello is sent during the call and its time counts
        // from here.
        joined_at = tree.clock().milliseconds();
        transport->join_channel("match", self, others, Json::array());
    }
    void wait(double seconds)
    {
        for (double passed = 0; passed < seconds; passed += 0.02)
            tree.step(0.02);
    }
    std::string heard() { return std::exchange(told, ""); }
    /// Connects to the only other player, who answers.
    Wires::Wire& connect(const char* self = "a", const char* other = "b")
    {
        join(self, {other});
        transport->receive_signal(other, "hello", Json::object());
        Wires::Wire& wire = *wires->living.back();
        // No answer is exchanged: the test simply declares the wire connected, then discards the
        // events that led there.
        wire.set_state(PeerConnection::CONNECTED);
        heard();
        return wire;
    }
    /// Makes the microphone record that loudness, from -1 to 1, for that many frames.
    void speak(float loudness, int frames)
    {
        for (int i = 0; i < frames; i++) {
            std::vector<float> sound(960);
            for (std::size_t at = 0; at < sound.size(); at++)
                sound[at] = at / 60 % 2 ? loudness : -loudness; // 400 Hz
            // 960 samples are 20 ms at 48 kHz, the same time as the step that follows.
            microphone->heard->write(sound);
            tree.step(0.02);
        }
    }
    /// Returns one character for each packet since the last call: "|" at the end of a talk, and "." otherwise.
    std::string packets(Wires::Wire& wire)
    {
        std::string result;
        // Takes the packets out of the wire, including those of other channels, which are not
        // shown in the result.
        for (const auto& [channel, packet] : std::exchange(wire.sent, {}))
            if (channel == PeerConnection::VOICE)
                result += VoiceCodec::parse_packet(packet)->flags & VoiceCodec::FLAG_END ? '|' : '.';
        return result;
    }

    Tree tree;
    std::shared_ptr<QuietMicrophone> microphone = std::make_shared<QuietMicrophone>();
    Wires* wires = nullptr;
    VoiceTransportWebRTC* transport = nullptr;
    std::int64_t joined_at = 0;
    std::string told;
    Json last;
};

}

TEST_F(Transport, RetriesWithIncreasingDelays)
{
    // The duplicate, the empty id and the player's own id are ignored, so only one hello goes out.
    join("a", {"b", "b", "", "a"});
    wait(70);
    // Without a hello from the other side, the first offer is made after 3 s. An unanswered offer
    // is given up after about 15 s, and the fourth failure makes the peer unreachable.
    EXPECT_EQ(heard(), "hellob@0 offer@3 offer@18 offer@33 offer@48 peer_unreachable@64 ")
        << "this side has to make the offer";
    EXPECT_EQ(transport->get_peer_state("b"), VoiceTransport::FAILED);
    // A hello revives even a peer that was given up.
    transport->receive_signal("b", "hello", Json::object());
    EXPECT_EQ(heard(), "offer@70 ");

    // Of two players, the one with the lower id makes the offer. "c" can therefore only repeat its
    // hello to "b", first after 6 s and then after 2, 4, 8 and 16 s.
    join("c", {"b"});
    wait(40);
    EXPECT_EQ(heard(), "hellob@0 hellob@6 hellob@8 hellob@12 hellob@20 peer_unreachable@36 ");

    join("a", {"b"});
    for (int i = 0; i < 2000; i++) {
        tree.step(0.02);
        // Iterates over a copy, since a failure can change the list of living wires. Connections
        // that fail at once are retried after 2, 4 and 8 s, and given up 16 s later.
        for (Wires::Wire* wire : std::vector(wires->living))
            wire->set_state(PeerConnection::FAILED);
    }
    EXPECT_EQ(heard(), "hellob@0 offer@3 offer@5 offer@9 offer@17 peer_unreachable@33 ");
}

TEST_F(Transport, RetriesWithANewlyKnownRelay)
{
    const Json relay = Json::array({{{"urls", {"turn:turn.example.com"}}}});
    join("a", {"b"});
    transport->receive_signal("b", "hello", Json::object());
    // The new servers don't touch the connection that is already being made. When it fails, the
    // next one uses them, and comes within 0.2 s instead of the usual 2 s.
    transport->set_ice_servers(relay);
    EXPECT_EQ(wires->servers, Json::array());
    wires->living.back()->set_state(PeerConnection::FAILED);
    wait(0.2);
    EXPECT_EQ(wires->count, 2);
    EXPECT_EQ(wires->servers, relay);
}

TEST_F(Transport, AcceptsOnlySignalsOfItsPeers)
{
    join("b", {"a", "c"});
    // None of these may create a connection: there is no offer to answer, "a" has the lower id and
    // must offer itself, "c" must wait for an offer instead of making one, and "d" is not in the
    // channel.
    transport->receive_signal("a", "answer", {{"sdp", "1"}});
    transport->receive_signal("a", "hello", Json::object());
    transport->receive_signal("c", "offer", {{"sdp", "1"}});
    transport->receive_signal("d", "offer", {{"sdp", "1"}});
    EXPECT_EQ(wires->count, 0);
    transport->receive_signal("c", "hello", Json::object());
    EXPECT_EQ(wires->count, 1);
    wait(2);
    transport->receive_signal("c", "hello", Json::object());
    EXPECT_EQ(wires->count, 1) << "the connection is already being made";

    // Messages that arrive before the answer are kept until then.
    Wires::Wire& wire = *wires->living.back();
    // Stands for the connection at the other end. An answer has to carry the id of such a wire to
    // be accepted.
    const Wires::Wire far(*wires);
    // The first three entries are malformed and are skipped. Of the 70 good ones 64 are kept, each
    // adding two characters to the wire's record.
    Json many = Json::array({"x", {"0", 0}, {"0", 0, 7}});
    for (int i = 0; i < 70; i++)
        many.push_back({"0", 0, "c"});
    transport->receive_signal("c", "ice", {{"c", many}});
    EXPECT_EQ(wire.candidates, "");
    transport->receive_signal("c", "answer", {{"sdp", "to an earlier offer"}});
    EXPECT_EQ(transport->get_peer_state("c"), VoiceTransport::CONNECTING);
    transport->receive_signal("c", "answer", {{"sdp", std::to_string(far.id())}});
    EXPECT_EQ(wire.candidates.size(), 2 * 64u);
    // Candidates found shortly after each other are sent together in one message.
    for (const char* line : {"1", "2"})
        wire.candidate_found.emit({"0", 0, line});
    heard();
    wait(0.3);
    EXPECT_EQ(last, (Json{{"c", {{"0", 0, "1"}, {"0", 0, "2"}}}}));
}

TEST_F(Transport, SendsSpeechButNoSilence)
{
    Wires::Wire& wire = connect();
    transport->set_microphone_enabled(true);
    speak(0.2f, 20);
    EXPECT_EQ(packets(wire), "") << "the player only tests the microphone";
    transport->set_transmit_mode(VoiceTransport::VOICE_ACTIVATED);
    // Only silence is recorded from here on, yet packets follow: the earlier sound counts as
    // speech until the detector has heard enough quiet frames.
    speak(0, 100);
    EXPECT_EQ(packets(wire), "......................|") << "the last word is sent to its end";
    EXPECT_EQ(heard(), "a speaks a is silent ");
    speak(0, 500);
    EXPECT_EQ(packets(wire), "");
    // The detector opens only at the second loud frame, so frames are held back and sent once it
    // does. Ten loud frames thus give eleven packets, with one from before the word.
    speak(0.2f, 10);
    EXPECT_EQ(packets(wire).size(), 11u) << "including the sound just before the word";
    // Switching the microphone off in the middle of a word still sends the end mark, without
    // waiting for a step.
    transport->set_microphone_enabled(false);
    EXPECT_EQ(packets(wire), "|");
    EXPECT_EQ(microphone->heard, nullptr);
    EXPECT_EQ(heard(), "a speaks a is silent ");

    transport->set_microphone_enabled(true);
    transport->set_transmit_mode(VoiceTransport::OPEN);
    speak(0, 10);
    EXPECT_EQ(packets(wire).size(), 10u) << "the button is held";
    EXPECT_EQ(heard(), "");
    microphone->is_unplugged = true;
    speak(0, 10);
    // One frame may get lost during the change.
    EXPECT_GE(packets(wire).size(), 9u) << "another microphone replaces the unplugged one";
    microphone->is_there = false;
    transport->set_microphone_enabled(false);
    EXPECT_FALSE(transport->set_microphone_enabled(true).result());
    EXPECT_TRUE(heard().starts_with("mic_start_failed"));
}

TEST_F(Transport, ReportsSpeakingPlayersUnlessMuted)
{
    Wires::Wire& wire = connect();
    int seq = 0;
    const auto say = [&](float loudness, int frames) {
        for (int i = 0; i < frames; i++) {
            const VoiceCodec::Samples samples(VoiceCodec::FRAME_SAMPLES, loudness);
            // The numbers go on across calls, so that the jitter buffer sees one unbroken
            // sequence.
            wire.arriving.emplace_back(PeerConnection::VOICE, VoiceCodec::build_packet(seq++, 0, samples));
            tree.step(0.02);
        }
        return heard();
    };
    EXPECT_EQ(say(0.1f, 5), "b speaks ");
    EXPECT_EQ(say(0.0001f, 40), "b is silent ");
    say(0.1f, 5);
    transport->set_peer_muted("b", true);
    EXPECT_EQ(heard(), "b is silent ") << "immediately";
    EXPECT_EQ(say(0.1f, 20), "");
    transport->set_peer_muted("b", false);
    transport->set_output_muted(true);
    EXPECT_EQ(say(0.1f, 20), "");
    transport->set_output_muted(false);
    EXPECT_EQ(say(0.1f, 20), "b speaks ");

    VoiceTransport::PeerInfo info;
    transport->peer_info_changed.connect(
        [&](const std::string&, VoiceTransport::PeerInfo reported) { info = reported; });
    // The broken texts and the unknown type must do no harm. The last text is accepted, but its
    // "deaf" is not a boolean and counts as false.
    for (const char* text : {"", "{", "[]", R"({"t":"x","mic":true})", R"({"t":"info","mic":true,"deaf":7})"})
        wire.arriving.emplace_back(PeerConnection::CONTROL, text);
    tree.step(0.02);
    EXPECT_EQ(info, (VoiceTransport::PeerInfo{true, false}));
}

TEST_F(Transport, IsLessSensitiveWhileOthersSpeak)
{
    Wires::Wire& wire = connect();
    transport->set_microphone_enabled(true);
    transport->set_transmit_mode(VoiceTransport::VOICE_ACTIVATED);
    speak(0, 60);
    const auto threshold = [&] { return real_in(transport->get_debug_info(), "vad_threshold_db"); };
    // A minute of frames at silence has brought the noise floor to its lowest value. Another voice
    // then adds a margin of 15 dB: -52 + 15 = -37.
    EXPECT_EQ(threshold(), -52);
    for (int seq = 0; seq < 4; seq++)
        wire.arriving.emplace_back(PeerConnection::VOICE,
            VoiceCodec::build_packet(seq, 0, VoiceCodec::Samples(VoiceCodec::FRAME_SAMPLES, 0.5f)));
    wait(0.1);
    EXPECT_EQ(threshold(), -37) << "sound from the loudspeaker must not count as speech";
    transport->set_echo_reduction(false);
    wait(0.1);
    EXPECT_EQ(threshold(), -52);
}
