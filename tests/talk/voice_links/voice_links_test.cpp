/*
 * Connects real peer connections with each other and with a browser, and feeds damaged text to the
 * parsers. The fixture takes the place of the signalling server: what one side emits as
 * description or candidate is handed straight to the other. Since the connections work on another
 * thread, the tests use wait_for(), which steps the tree until a result shows up.
 */
#include "engine/base/text.h"
#include "game/talk/voice_links/secure_line.h"
#include "game/talk/voice_links/session_description.h"
#include "tests/talk/voice_links/browser.h"
#include "tests/talk/voice_links/far_end.h"
#include <gtest/gtest.h>
#include <random>

namespace {

/// Two devices. The test transmits the messages that they need to connect.
struct VoiceLinks : testing::Test, RealTime {
    // Passes signals in one direction only, so connect() calls it twice. Both connections are held
    // by reference and have to exist while signals still arrive.
    void carry(PeerConnection& from, PeerConnection& to)
    {
        from.described.connect([&](const std::string& type, const std::string& sdp) {
            descriptions += type + " ";
            last = sdp;
            EXPECT_TRUE(to.set_remote_description(type, sdp)) << sdp;
        });
        from.candidate_found.connect([&](const PeerConnection::Candidate& candidate) { to.add_candidate(candidate); });
    }
    void connect()
    {
        carry(*first, *second);
        carry(*second, *first);
        // The offer comes after both directions are wired, so no description or candidate is lost.
        first->make_offer();
        // A failed ASSERT leaves only this helper, not the test that called it.
        ASSERT_TRUE(wait_for([this] { return first->has_channels() && second->has_channels(); })) << descriptions;
    }
    // Declared before the two connections that it makes, so it is destroyed after them.
    DirectConnections connections;
    std::unique_ptr<PeerConnection> first = connections.make(Json::array()), second = connections.make(Json::array());
    std::string descriptions, last; ///< the types of all session descriptions, and the last one
};

}

TEST_F(VoiceLinks, ConnectTwoDevices)
{
    connect();
    EXPECT_EQ(descriptions, "offer answer ");
    // `last` holds the answer that `second` gave to `first`. A third connection with an offer of
    // its own must refuse it.
    const auto next = connections.make(Json::array());
    next->make_offer();
    EXPECT_FALSE(next->set_remote_description("answer", last)) << "this answer belongs to another offer";

    std::string heard;
    // Writes the channel's number, the packet and a space, so "hello" on the control channel
    // becomes "2hello ". These 7 characters and a voice packet of 324 bytes with its number and
    // space make 333, which is more than the 300 awaited below.
    second->received.connect([&](PeerConnection::Channel channel, const std::string& packet) {
        heard += fmt::format("{}{} ", int(channel), packet);
    });
    EXPECT_TRUE(first->send(PeerConnection::CONTROL, "hello"));
    EXPECT_TRUE(wait_for([&] { return heard == "2hello "; }));
    EXPECT_TRUE(first->send(PeerConnection::VOICE, std::string(324, 'x')));
    EXPECT_TRUE(wait_for([&] { return heard.size() > 300; }));

    first = nullptr;
    EXPECT_TRUE(wait_for([&] { return !second->has_channels(); })) << "the other device is notified";
}

TEST_F(VoiceLinks, EndWithTheirGameWhileAnotherInThisProcessContinues)
{
    {
        // The inner scope is a game of its own. Its tree, mailbox and connections are gone at the
        // closing brace, while the link thread is shared and continues.
        Tree tree;
        tree.start_service<Mailbox>();
        DirectConnections own;
        // Keeps the shared thread busy for 100 milliseconds, so that the offer made next is still
        // waiting when the scope ends.
        LinkThread::shared()->run([] { std::this_thread::sleep_for(std::chrono::milliseconds(100)); });
        own.make(Json::array())->make_offer(); // its description is ready after this game has ended
    }
    // The inner tree no longer exists, so the fixture's tree has to become the current one again.
    tree.make_current();
    LinkThread::shared()->finish();
}

/// Does what a player in a browser would do.
static constexpr char PAGE[] = R"(
    const signals = [], heard = [0, 0];
    const connection = new RTCPeerConnection();
    const voice = connection.createDataChannel('voice', {negotiated: true, id: 1, ordered: false, maxRetransmits: 0});
    const control = connection.createDataChannel('voicectl', {negotiated: true, id: 2});
    connection.onicecandidate = event => event.candidate && signals.push(
        {kind: 'ice', c: [event.candidate.sdpMid, event.candidate.sdpMLineIndex, event.candidate.candidate]});
    voice.binaryType = control.binaryType = 'arraybuffer';
    voice.onmessage = event => { heard[0] += event.data.byteLength; voice.send(event.data); };
    control.onmessage = event => { heard[1]++; control.send('{"t":"info"}'); };
    const describe = async () => {
        await connection.setLocalDescription();
        signals.push({kind: connection.localDescription.type, sdp: connection.localDescription.sdp});
    };
    const take = async (type, sdp) => {
        await connection.setRemoteDescription({type, sdp});
        if (type === 'offer') await describe();
    };
    const add = (sdpMid, sdpMLineIndex, candidate) => connection.addIceCandidate({sdpMid, sdpMLineIndex, candidate});
)";

// The page above opens both channels with fixed ids, 1 for voice and 2 for control, so neither
// side has to announce them. It sends voice packets back unchanged and answers a control message
// with a short text, which lets the test check both directions from here.
TEST_F(VoiceLinks, ConnectToABrowser)
{
    if (!ScriptedBrowser::is_there())
        GTEST_SKIP() << "there is no browser";
    ScriptedBrowser browser;
    // Each side makes the offer once, with a new page and a new connection, but in the same
    // browser.
    for (const bool browser_offers : {false, true}) {
        browser.open_page();
        first = connections.make(Json::array());
        browser.run(PAGE);
        first->described.connect([&](const std::string& type, const std::string& sdp) {
            // dump() turns the strings into quoted and escaped literals, so the line breaks of the
            // description survive inside the script. take() returns nothing on success, hence the
            // check for null.
            const Json fault = browser.run("take(" + Json(type).dump() + ", " + Json(sdp).dump() + ")");
            EXPECT_TRUE(fault.is_null()) << fault;
        });
        first->candidate_found.connect([&](const PeerConnection::Candidate& candidate) {
            const Json arguments{candidate.media_id, candidate.media_index, candidate.line};
            const Json fault = browser.run("add(..." + arguments.dump() + ")");
            EXPECT_TRUE(fault.is_null()) << fault;
        });
        std::string heard;
        int frames = 0;
        first->received.connect([&](PeerConnection::Channel channel, const std::string& packet) {
            // The casts to void give both branches the same type. Only frames that come back whole
            // and unchanged are counted.
            channel == PeerConnection::VOICE ? void(frames += packet == std::string(324, 'v')) : void(heard += packet);
        });
        if (browser_offers)
            browser.run("describe()");
        else
            first->make_offer();
        // Called again and again by wait_for(), so the exchange of signals goes on during the
        // wait. splice(0) returns the collected signals and empties the list, so each is handled
        // once; those with a "c" are candidates, the others descriptions.
        const auto is_open = [&] {
            for (const Json& signal : browser.run("signals.splice(0)"))
                if (const Json& c = list_in(signal, "c"); !c.empty())
                    first->add_candidate({c[0], c[1], c[2]});
                else
                    EXPECT_TRUE(first->set_remote_description(text_in(signal, "kind"), text_in(signal, "sdp")));
            return first->has_channels() && browser.run("voice.readyState") == "open";
        };
        ASSERT_TRUE(wait_for(is_open)) << browser.run("connection.connectionState");
        constexpr int FRAMES = 50;
        // Sends 50 frames, 20 milliseconds apart, which takes about a second. wait() also steps
        // the tree in between, so echoes are received meanwhile.
        for (int i = 0; i < FRAMES; i++) {
            first->send(PeerConnection::VOICE, std::string(324, 'v'));
            wait(0.02);
        }
        first->send(PeerConnection::CONTROL, R"({"t":"info","mic":true})");
        EXPECT_TRUE(wait_for([&] { return !heard.empty() && frames == FRAMES; })) << frames << heard;
        // The page counted 324 × 50 = 16200 bytes of voice and one control message.
        EXPECT_EQ(browser.run("heard"), Json({324 * FRAMES, 1}));
        EXPECT_EQ(heard, R"({"t":"info"})");
    }
}

// Untrusted input ---------------------------------------------------------------------------------------------------

TEST(SessionDescription, ReadsWhatBrowsersWrite)
{
    const SessionDescription own{.user = "abcd",
        .password = std::string(22, 'p'),
        .fingerprint = SecureLine::own_fingerprint(),
        .setup = "actpass",
        .media_id = "data",
        .port = 6000};
    // Writing, reading and writing again must give the same text.
    const auto read = SessionDescription::parse(own.text());
    ASSERT_TRUE(read) << own.text();
    EXPECT_EQ(read->text(), own.text());
    // Each pair spoils one line of a valid description. 60000000 doesn't fit into a 16-bit port,
    // and the last pair turns the media id into a second media section.
    for (const auto& [from, to] : std::initializer_list<std::pair<const char*, const char*>>{
             {"m=application", "m=audio"}, {"a=setup:actpass", "a=setup:never"}, {"sha-256", "sha-1"},
             {"a=sctp-port:6000", "a=sctp-port:60000000"}, {"a=ice-ufrag:abcd", "a=ice-ufrag:a b"},
             {"a=mid:data", "m=application 9 UDP/DTLS/SCTP webrtc-datachannel"}})
        EXPECT_FALSE(SessionDescription::parse(replaced(own.text(), from, to))) << to;

    const auto server = IceServer::parse("turn:[2001:db8::1]:443?transport=tcp");
    ASSERT_TRUE(server);
    EXPECT_TRUE(server->is_relay && server->uses_tcp);
    // The brackets belong to the notation of the IPv6 address, not to the host. They keep its
    // colons apart from the one before the port.
    EXPECT_EQ(server->host + " " + std::to_string(server->port), "2001:db8::1 443");
    EXPECT_EQ(IceServer::parse("stun:example.com")->port, 3478);
    // Among these, 99999 is above the highest port, 65535, and "1x" has a letter after the number.
    for (const char* wrong : {"", "stun:", "http://example.com", "stun:a b", "turn:x:99999", "turn:x:1x"})
        EXPECT_FALSE(IceServer::parse(wrong)) << wrong;
}

/// Descriptions and candidates in which letters are missing, doubled or replaced.
TEST_F(VoiceLinks, SurviveInvalidSignals)
{
    // The fixed seed gives the same sequence in each run, so a failure can be repeated and the
    // limits for `accepted` don't waver.
    std::mt19937 random(3);
    const auto spoil = [&](std::string text) {
        // Makes 0 to 3 changes and stops once the text is empty, because the remainder by its size
        // would then divide by zero. erase() and substr() cut off a count that reaches past the
        // end.
        for (unsigned changes = random() % 4; changes > 0 && !text.empty(); changes--) {
            const std::size_t place = random() % text.size(), count = random() % 20;
            switch (random() % 3) {
            case 0:
                text.erase(place, count);
                break;
            case 1:
                text.insert(place, text.substr(random() % text.size(), count));
                break;
            default:
                text[place] = char(random());
            }
        }
        return text;
    };
    const std::string whole = SessionDescription{.user = "abcd",
        .password = std::string(22, 'p'),
        .fingerprint = SecureLine::own_fingerprint(),
        .setup = "active"}
                                  .text();
    int accepted = 0;
    for (int i = 0; i < 200'000; i++) {
        accepted += SessionDescription::parse(spoil(whole)).has_value();
        IceServer::parse(spoil("turn:[2001:db8::1]:443?transport=tcp"));
    }
    // About a quarter of the texts, some 50,000, get no change at all and should be accepted. Far
    // fewer would mean that valid text is refused, and nearly 200,000 that damage goes unnoticed.
    EXPECT_GT(accepted, 20'000);
    EXPECT_LT(accepted, 190'000);

    // The same data, passed through the libraries.
    EXPECT_TRUE(first->set_remote_description("offer", whole));
    // The offer has been accepted by now, so the spoiled candidates meet a connection that has a
    // remote side.
    for (int i = 0; i < 2000; i++)
        first->add_candidate({"0", 0, spoil("candidate:1 1 UDP 2015363327 127.0.0.1 9 typ host")});
    wait(0.2);
    // Only the mistreated connection is replaced. That the two can connect afterwards shows that
    // the parts they share still work.
    first = connections.make(Json::array());
    connect();
}
