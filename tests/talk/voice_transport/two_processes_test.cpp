/*
 * Lets two processes talk to each other over real connections, and measures how late and at which
 * pitch each hears the other. The test starts its own executable again as the second process, and
 * the two exchange signals as lines of JSON through a pair of pipes. The first process passes the
 * candidates of both sides through BadNetwork, so the voice packets take the lossy way. Both then
 * send repeated tones and note when each tone begins to be heard; the second process sends its
 * notes back at the end, and the first one judges both.
 */
#include "engine/scene/worker.h"
#include "engine/sound/device_microphone.h"
#include "game/talk/voice_links/direct_connection.h"
#include "game/talk/voice_transport/voice_transport_webrtc.h"
#include "tests/talk/voice_links/far_end.h"
#include "tests/talk/voice_transport/bad_network.h"
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

// The steady clock is the same for all processes on a Linux machine, so a time sent through the
// pipe can be compared with one taken here.
static std::int64_t _now()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

namespace {

/// Records when the other player begins to be heard, and the pitch.
class Listener : public SoundOutput, public Object {
public:
    // Kept outside the listener, which is handed over to the Mixer.
    struct Notes {
        std::vector<std::int64_t> beginnings;
        int loud_frames = 0, waves = 0;
        // Waves per loud second: 220 waves in half a second of loud frames are 440 Hz. The maximum
        // avoids a division by zero when nothing was heard.
        double hertz() const { return double(waves) * SoundMix::RATE / std::max(loud_frames, 1); }
    };
    Listener(Tree& tree, Notes& notes) : _notes(notes)
    {
        tree.frame_started.connect(this, [this](double seconds) { _listen(seconds); });
    }
    bool open() override { return true; }
    void start(SoundMix& mix) override { _mix = &mix; }
    void stop() override { _mix = nullptr; }
    bool is_lost() const override { return false; }

private:
    void _listen(double seconds)
    {
        if (!_mix)
            return;
        // Takes as much sound as the frame lasted, as a real device would, with two values for
        // each moment. Only the left one is examined.
        std::vector<float> stereo(2 * std::size_t(std::lround(seconds * SoundMix::RATE)));
        _mix->mix(stereo);
        for (std::size_t i = 0; i < stereo.size(); i += 2) {
            constexpr int PAUSE = SoundMix::RATE * 3 / 10;
            // Counts the samples since the last loud one. A wave also passes through zero, so a
            // single soft sample doesn't mean silence.
            _silence = std::abs(stereo[i]) > 0.05f ? 0 : _silence + 1;
            if (_silence == 0 && std::exchange(_is_silent, false))
                _notes.beginnings.push_back(_now());
            // Only more than 0.3 s of silence separates two tones. A shorter gap, such as one from
            // lost packets, doesn't count as a new beginning.
            _is_silent = _is_silent || _silence > PAUSE;
            // Frames up to 10 ms after a loud sample belong to the tone. Waves are counted at each
            // upward crossing of zero within the same frames, so pauses don't lower the pitch.
            _notes.loud_frames += _silence < SoundMix::RATE / 100;
            _notes.waves += _last < 0 && stereo[i] >= 0 && _silence < SoundMix::RATE / 100;
            _last = stereo[i];
        }
    }

    Notes& _notes;
    SoundMix* _mix = nullptr;
    int _silence = 0;
    bool _is_silent = true;
    float _last = 0;
};

/// A game that talks in tones, and writes to a pipe what the match would transmit.
struct Talker : RealTime {
    Talker(int in, int out, std::string self, double hertz) : in(in), out(out), self(std::move(self))
    {
        // Without this, lines() would block in read() as soon as the pipe is empty, and the game
        // would stand still.
        fcntl(in, F_SETFL, O_NONBLOCK);
        tree.start_service<Worker>(0);
        tree.start_service<Mixer>(std::make_unique<Listener>(tree, notes));
        transport = &tree.start_service<VoiceTransportWebRTC>(
            std::make_unique<DirectConnections>(), std::make_shared<DeviceMicrophone>());
        transport->set_test_tone(hertz);
        transport->signal_out.connect([this](const std::string&, const std::string& kind, const Json& data) {
            write_line({{"kind", kind}, {"data", data}});
        });
        // The parameter self has been moved from, so the member is used. Joining comes last, since
        // the hello is sent at once and needs the handler above.
        transport->join_channel("match", this->self, {other()}, Json::array());
    }
    std::string other() const { return self == "a" ? "b" : "a"; }
    void write_line(const Json& line) const
    {
        const std::string text = to_text(line) + "\n";
        EXPECT_EQ(write(out, text.data(), text.size()), ssize_t(text.size()));
    }
    /// Returns the lines that the other process has written.
    std::vector<Json> lines()
    {
        char data[4096];
        for (ssize_t size = 0; (size = read(in, data, sizeof(data))) > 0;)
            unread.append(data, std::size_t(size));
        std::vector<Json> read;
        // Takes out the complete lines. The beginning of an unfinished one stays in unread until
        // the rest arrives.
        for (std::size_t end = 0; (end = unread.find('\n')) != unread.npos; unread.erase(0, end + 1))
            read.push_back(*parse_json(std::string_view(unread).substr(0, end)));
        return read;
    }
    void hear(const Json& line)
    {
        // "began" belongs to this test; any other kind is a signal for the transport.
        if (text_in(line, "kind") == "began")
            other_began_at = int_in(line, "at");
        else
            transport->receive_signal(other(), text_in(line, "kind"), dictionary_in(line, "data"));
    }
    void talk()
    {
        transport->set_microphone_enabled(true);
        transport->set_transmit_mode(VoiceTransport::VOICE_ACTIVATED);
        transport->set_echo_reduction(false); // both players talk at the same time
        // The tones start with the microphone, so this is the moment from which the other process
        // counts the delays.
        write_line({{"kind", "began"}, {"at", _now()}});
    }
    /// Returns the delay of each tone of the other player, in milliseconds.
    std::vector<int> delays() const
    {
        // A tone begins every 1500 ms. One heard 3120 ms after the start is thus the third, 120 ms
        // late.
        constexpr int SPAN = 1500;
        std::vector<int> found;
        for (const std::int64_t heard : notes.beginnings)
            if (heard >= other_began_at)
                found.push_back(int((heard - other_began_at) % SPAN));
        return found;
    }

    const int in, out;
    const std::string self;
    Listener::Notes notes;
    VoiceTransportWebRTC* transport = nullptr;
    std::int64_t other_began_at = 0;
    std::string unread;
};

}

static constexpr int IN = 3, OUT = 4; ///< file descriptors of the second process

static constexpr char FAR_END[] = "LUDO_FAR_END"; ///< set in the second process

/// The second process, started by the test below. Does nothing otherwise.
TEST(TwoProcesses, FarEnd)
{
    if (!std::getenv(FAR_END))
        return;
    Talker far(IN, OUT, "b", 660);
    bool is_over = false;
    const auto listen = [&] {
        for (const Json& line : far.lines())
            text_in(line, "kind") == "over" ? void(is_over = true) : far.hear(line);
    };
    // The comma reads the pipe before each look at the state, because the connection can't be made
    // without the signals that arrive there.
    far.wait_for([&] { return listen(), far.transport->get_peer_state("a") == VoiceTransport::CONNECTED; }, 20);
    far.talk();
    far.wait_for([&] { return listen(), is_over; }, 30);
    far.write_line({{"kind", "result"}, {"delays", far.delays()}, {"hertz", far.notes.hertz()},
        {"info", far.transport->get_debug_info()}});
}

static pid_t _start_far_end(int& to, int& from)
{
    int orders[2], answers[2];
    if (pipe(orders) != 0 || pipe(answers) != 0)
        return -1;
    const pid_t process = fork();
    if (process == 0) {
        // Moves both ends to 20 or above first. A pipe may already occupy 3 or 4, and the first
        // dup2() could otherwise close the end that the second one needs.
        const int in = fcntl(orders[0], F_DUPFD, 20), out = fcntl(answers[1], F_DUPFD, 20);
        dup2(in, IN);
        dup2(out, OUT);
        // Keeps the second process's test report out of this one's output.
        dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
        setenv(FAR_END, "1", 1);
        execl("/proc/self/exe", "far_end", "--gtest_filter=TwoProcesses.FarEnd", nullptr);
        // Reached only if the start failed. The copy must not go on to run the remaining tests.
        _exit(1);
    }
    close(orders[0]);
    close(answers[1]);
    to = orders[1];
    from = answers[0];
    return process;
}

TEST(TwoProcesses, HearEachOtherInTimeThroughABadNetwork)
{
    int to = -1, from = -1;
    // Forks before the network starts its thread: in the copy of a process with threads, only
    // async-signal-safe functions may be called before exec, and setenv() is not one.
    const pid_t process = _start_far_end(to, from);
    ASSERT_GT(process, 0);
    BadNetwork network(0.2, 100);
    Json result;
    {
        Talker near(from, to, "a", 440);
        // Device 0 is this process and 1 the other. Its own candidates are replaced when they
        // leave, those of the other when they arrive, so neither side learns a real address.
        const auto mislead = [&](int device, Json line) {
            if (text_in(line, "kind") == "ice")
                line["data"]["c"] = network.mislead(device, line["data"]["c"]);
            return line;
        };
        // Removes the Talker's own handler, which would send the real candidates. The hello that
        // it has already written contains none.
        near.transport->signal_out.disconnect(nullptr);
        near.transport->signal_out.connect([&](const std::string&, const std::string& kind, const Json& data) {
            near.write_line(mislead(0, {{"kind", kind}, {"data", data}}));
        });
        const auto listen = [&] {
            for (const Json& line : near.lines())
                text_in(line, "kind") == "result" ? void(result = line) : near.hear(mislead(1, line));
        };
        ASSERT_TRUE(near.wait_for(
            [&] { return listen(), near.transport->get_peer_state("b") == VoiceTransport::CONNECTED; }, 20))
            << near.transport->get_debug_info();
        near.talk();
        // The condition is never met, so this listens for the full 9 s, enough for about six
        // tones.
        near.wait_for([&] { return listen(), false; }, 9);
        near.write_line({{"kind", "over"}});
        EXPECT_TRUE(near.wait_for([&] { return listen(), !result.is_null(); }));
        // Now and then, three words in a row are lost, but most words begin in time.
        for (auto [delays, hertz, expected] : {std::tuple(near.delays(), near.notes.hertz(), 660.0),
                 {ints_in(result, "delays"), real_in(result, "hertz"), 440.0}}) {
            ASSERT_GE(delays.size(), 4u);
            std::ranges::sort(delays);
            // The median ignores a few late beginnings: of six sorted delays, the fourth is
            // compared.
            EXPECT_LT(delays[delays.size() / 2], 250) << fmt::format("{}", fmt::join(delays, " "));
            EXPECT_NEAR(hertz, expected, 0.1 * expected);
        }
    }
    close(to);
    close(from);
    waitpid(process, nullptr, 0);
}
