/*
 * Lets four players talk to each other within one process and reports the CPU use of one. Each
 * Talker has its own tree and voice transport, and handlers pass the signals from one transport
 * straight to another. The trees are stepped in real time, first until all are connected, then for
 * five seconds between two readings of the processor time.
 */
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/sound/device_microphone.h"
#include "game/talk/voice_links/direct_connection.h"
#include "game/talk/voice_transport/voice_transport_webrtc.h"
#include "tools/bench/bench.h"
#include <cmath>
#include <sys/resource.h>
#include <thread>

namespace {

/// The parts of the game that a player needs to talk.
struct Talker {
    Talker()
    {
        tree.start_service<Mailbox>();
        tree.start_service<Worker>(0);
        tree.start_service<Mixer>();
        transport = &tree.start_service<VoiceTransportWebRTC>(
            std::make_unique<DirectConnections>(), std::make_shared<DeviceMicrophone>());
        transport->set_test_tone(300);
    }
    Tree tree;
    // Owned by the tree.
    VoiceTransportWebRTC* transport = nullptr;
};

}

static double _processor_seconds()
{
    // Covers all threads of the process, in user and system time together.
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    return double(used.ru_utime.tv_sec + used.ru_stime.tv_sec)
        + double(used.ru_utime.tv_usec + used.ru_stime.tv_usec) / 1e6;
}

/// Steps all games at their usual pace while `condition` holds, for at most `most` seconds.
static void _live(std::vector<std::unique_ptr<Talker>>& talkers, double most, const std::function<bool()>& condition)
{
    constexpr double PACE = VoiceCodec::FRAME_SEC;
    auto next = std::chrono::steady_clock::now();
    for (double passed = 0; passed < most && condition(); passed += PACE) {
        for (const auto& talker : talkers)
            talker->tree.step(PACE);
        // Sleeps until a fixed moment, not for a fixed time, so the work of the steps does not
        // slow the pace. After a late step it returns at once and catches up. The 20 milliseconds
        // have to match PACE.
        std::this_thread::sleep_until(next += std::chrono::milliseconds(20));
    }
}

MEASURE(voice_cpu_percent, "percent of one core used by a player who talks with three others, all at once")
{
    const std::vector<std::string> names{"a", "b", "c", "d"};
    std::vector<std::unique_ptr<Talker>> talkers;
    for (std::size_t i = 0; i < names.size(); i++)
        talkers.push_back(std::make_unique<Talker>());
    // All handlers are connected before anyone joins, so that no early signal is lost. `i` is
    // captured by value because the loop changes it.
    for (std::size_t i = 0; i < names.size(); i++)
        talkers[i]->transport->signal_out.connect(
            [&, i](const std::string& to, const std::string& kind, const Json& data) {
                // Names and talkers have the same order: "c" is found at 2, so the signal goes to
                // `talkers[2]`.
                Talker& other = *talkers[std::size_t(std::ranges::find(names, to) - names.begin())];
                // The receiver's tree is current while it handles the signal. Afterwards the
                // sender's is current again, as the sender goes on with its own work.
                other.tree.make_current();
                other.transport->receive_signal(names[i], kind, data);
                talkers[i]->tree.make_current();
            });
    for (std::size_t i = 0; i < names.size(); i++) {
        talkers[i]->tree.make_current();
        talkers[i]->transport->join_channel("match", names[i], names, Json::array());
        talkers[i]->transport->set_microphone_enabled(true);
        talkers[i]->transport->set_transmit_mode(VoiceTransport::OPEN);
    }
    // True while any talker has fewer than three connected peers.
    const auto is_connecting = [&] {
        return std::ranges::any_of(talkers, [&](const auto& talker) {
            return std::ranges::count_if(names, [&](const std::string& name) {
                return talker->transport->get_peer_state(name) == VoiceTransport::CONNECTED;
            }) < 3;
        });
    };
    _live(talkers, 20, is_connecting);
    if (is_connecting())
        return NAN;
    constexpr double LENGTH = 5;
    const double before = _processor_seconds();
    _live(talkers, LENGTH, [] { return true; });
    const double used = _processor_seconds() - before;
    // Ends the last talker first. The vector's own destructor promises no order.
    while (!talkers.empty())
        talkers.pop_back();
    // For example, 0.8 seconds used in 5 are 16 percent for four players, so 4 for one.
    return 100 * used / LENGTH / double(names.size());
}
