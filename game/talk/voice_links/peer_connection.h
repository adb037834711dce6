#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include <memory>

/// A direct connection to another device, with two channels: one for sound, on which packets may get lost or overtake
/// each other, and a reliable one.
///
/// To connect, the two devices exchange descriptions and candidates, which are addresses where they may be reached. The
/// caller has to deliver these. One device makes an offer, and the other one answers by itself. Either can be a browser
/// whose `RTCPeerConnection` has negotiated channels with the same ids.
class PeerConnection : public Object {
public:
    enum State { NEW, CONNECTING, CONNECTED, DISCONNECTED, FAILED, CLOSED };
    enum Channel { VOICE = 1, CONTROL = 2 };
    struct Candidate {
        std::string media_id;
        int media_index = 0;
        std::string line;
    };

    virtual void make_offer() = 0;
    /// Takes the other device's "offer" or "answer". Returns false if it is invalid, or answers an offer of another
    /// connection.
    virtual bool set_remote_description(const std::string& type, const std::string& sdp) = 0;
    virtual void add_candidate(const Candidate& candidate) = 0;
    State state() const { return _state; }
    /// True if the channels are open. Both open at the same time.
    bool has_channels() const { return _has_channels; }
    /// Returns false if packets are dropped because too many are waiting.
    virtual bool send(Channel channel, std::string packet) = 0;

    // All signals are emitted at the start of a frame
    Signal<std::string, std::string> described; ///< type and text of this device's description, for the other one
    Signal<Candidate> candidate_found; ///< of this device, for the other one
    Signal<> state_changed; ///< also emitted when the channels open or close
    Signal<Channel, std::string> received;

protected:
    State _state = NEW;
    bool _has_channels = false;
};

/// Creates connections. Tests provide some that only connect to each other.
class PeerConnections {
public:
    virtual ~PeerConnections() = default;
    /// `ice_servers` help to find a path. Each is an object whose "urls" list addresses that start with "stun:" or
    /// "turn:", the latter with "username" and "credential". Returns null if no connection is possible at all.
    virtual std::unique_ptr<PeerConnection> make(const Json& ice_servers) = 0;
};
