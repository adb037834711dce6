#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

/// What carries the voices between the players of a match, whom it knows by their user ids. This one carries none:
/// where there is no other, nobody is heard.
class VoiceTransport : public Node {
public:
    enum PeerState { DISCONNECTED, CONNECTING, CONNECTED, FAILED };
    enum TransmitMode { OFF, OPEN, VOICE_ACTIVATED }; ///< nothing is sent; all; what sounds like speech
    /// What players tell each other of themselves.
    struct PeerInfo {
        bool mic = false; ///< his microphone is open
        bool deaf = false; ///< he listens to nobody
        bool operator==(const PeerInfo&) const = default;
    };

    virtual bool is_available() const { return false; }

    // The players of one match. Whoever joins another one has left the first.
    /// The servers are those of `PeerConnections`; when there are none, the former ones stay.
    virtual void join_channel(const std::string& room_id, const std::string& self_user_id,
        const std::vector<std::string>& peers, const Json& ice_servers)
    {
    }
    /// Closes the microphone, too.
    virtual void leave_channel() { }
    virtual void add_peer(const std::string& user_id) { }
    virtual void remove_peer(const std::string& user_id) { }
    /// What another player has sent by way of the match, see `signal_out`.
    virtual void receive_signal(const std::string& from_user_id, const std::string& kind, const Json& data) { }
    virtual void set_ice_servers(const Json& ice_servers) { } ///< of connections to come
    virtual PeerState get_peer_state(const std::string& user_id) const { return DISCONNECTED; }

    // What the player says
    /// Also outside any match, to try it out. True when it is as wished now.
    virtual Task<bool> set_microphone_enabled(bool enabled) { co_return false; }
    virtual void set_transmit_mode(TransmitMode mode) { }
    virtual void set_input_gain(double linear) { }
    virtual void set_vad_sensitivity(double value) { } ///< 0 to 1
    virtual void set_echo_reduction(bool enabled) { }
    virtual void set_local_info(const PeerInfo& info) { }
    /// That player hears nothing of him, as if his microphone were closed; to be said again whenever he is added.
    virtual void set_peer_excluded(const std::string& user_id, bool excluded) { }

    // What he hears
    virtual void set_peer_muted(const std::string& user_id, bool muted) { }
    virtual void set_output_muted(bool muted) { }
    virtual void set_output_volume(double linear) { } ///< 0 to 1

    virtual Json get_debug_info() const { return {{"backend", "none"}}; }

    Signal<std::string, PeerState> peer_state_changed;
    Signal<std::string, bool, double> speaking_changed; ///< the player himself as well; how loud, from 0 to 1
    Signal<std::string, PeerInfo> peer_info_changed;
    Signal<std::string, std::string, Json> signal_out; ///< to whom, kind, data: the match shall carry it
    Signal<double> input_level_changed; ///< of the microphone, from 0 to 1
    Signal<std::string, std::string>
        error_raised; ///< "mic_start_failed", "mic_no_signal" or "peer_unreachable"; in French
};

/// Where the device can't carry voices.
class VoiceTransportNull : public VoiceTransport {
public:
    Json get_debug_info() const override { return {{"backend", "null"}}; }
};
