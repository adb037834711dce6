#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include <memory>

/// A direct connection to another device, with two channels: one for sound, on which packets may get lost or overtake
/// each other, and one on which none does.
///
/// The two devices agree on it by a description each and by candidates, the addresses where they may be reached, which
/// somebody else has to carry. One makes an offer; the other answers by itself. Either may be a browser, whose
/// `RTCPeerConnection` has negotiated channels of the same ids.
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
    /// The other one's: "offer" or "answer". False when it makes no sense, or answers an offer of another connection.
    virtual bool set_remote_description(const std::string& type, const std::string& sdp) = 0;
    virtual void add_candidate(const Candidate& candidate) = 0;
    State state() const { return _state; }
    /// Both channels open at once.
    bool has_channels() const { return _has_channels; }
    /// False when packets are dropped, as too many still wait to leave.
    virtual bool send(Channel channel, std::string packet) = 0;

    // All at the start of a frame
    Signal<std::string, std::string> described; ///< this device's own: type and text, for the other one
    Signal<Candidate> candidate_found; ///< the same
    Signal<> state_changed; ///< or the channels have opened or closed
    Signal<Channel, std::string> received;

protected:
    State _state = NEW;
    bool _has_channels = false;
};

/// Makes them. A test provides connections that lead nowhere but to each other.
class PeerConnections {
public:
    virtual ~PeerConnections() = default;
    /// `ice_servers` help to find a way: each an object whose "urls" list addresses that begin with "stun:" or "turn:",
    /// the latter with "username" and "credential". Nothing when no connection can be made at all.
    virtual std::unique_ptr<PeerConnection> make(const Json& ice_servers) = 0;
};
