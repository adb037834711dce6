#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

/// Carries the voices between the players of a match, who are known by their user ids. This base class carries none.
class VoiceTransport : public Node {
public:
    enum PeerState { DISCONNECTED, CONNECTING, CONNECTED, FAILED };
    enum TransmitMode { OFF, OPEN, VOICE_ACTIVATED }; ///< sends nothing, everything, or only what sounds like speech
    /// What players tell each other about themselves.
    struct PeerInfo {
        bool mic = false; ///< the microphone is open
        bool deaf = false; ///< the player has switched off all voices
        bool operator==(const PeerInfo&) const = default;
    };

    virtual bool is_available() const { return false; }

    // The players of one match. Joining another one leaves the first.
    /// `ice_servers` are those of `PeerConnections`. If there are none, the former ones are kept.
    virtual void join_channel(const std::string& room_id, const std::string& self_user_id,
        const std::vector<std::string>& peers, const Json& ice_servers)
    {
    }
    /// Also closes the microphone.
    virtual void leave_channel() { }
    virtual void add_peer(const std::string& user_id) { }
    virtual void remove_peer(const std::string& user_id) { }
    /// Takes what another player has sent through the match, see `signal_out`.
    virtual void receive_signal(const std::string& from_user_id, const std::string& kind, const Json& data) { }
    virtual void set_ice_servers(const Json& ice_servers) { } ///< for new connections
    virtual PeerState get_peer_state(const std::string& user_id) const { return DISCONNECTED; }

    // The player's voice
    /// Also works outside matches, for testing. Returns true if the microphone is now as requested.
    virtual Task<bool> set_microphone_enabled(bool enabled) { co_return false; }
    virtual void set_transmit_mode(TransmitMode mode) { }
    virtual void set_input_gain(double linear) { } ///< 1: unchanged
    virtual void set_vad_sensitivity(double value) { } ///< 0 to 1; higher values detect quieter speech
    virtual void set_echo_reduction(bool enabled) { }
    virtual void set_local_info(const PeerInfo& info) { }
    /// The other player doesn't hear this one any more, as if the microphone were closed. Repeat this whenever they are
    /// added.
    virtual void set_peer_excluded(const std::string& user_id, bool excluded) { }

    // The other players' voices
    virtual void set_peer_muted(const std::string& user_id, bool muted) { }
    virtual void set_output_muted(bool muted) { }
    virtual void set_output_volume(double linear) { } ///< 0 to 1

    virtual Json get_debug_info() const { return {{"backend", "none"}}; }

    Signal<std::string, PeerState> peer_state_changed;
    Signal<std::string, bool, double> speaking_changed; ///< also for the player's own voice; level from 0 to 1
    Signal<std::string, PeerInfo> peer_info_changed;
    Signal<std::string, std::string, Json> signal_out; ///< recipient, kind, and data for the match to deliver
    Signal<double> input_level_changed; ///< of the microphone, from 0 to 1
    Signal<std::string, std::string>
        error_raised; ///< "mic_start_failed", "mic_no_signal" or "peer_unreachable", and a text in French
};

/// For devices that can't carry voices.
class VoiceTransportNull : public VoiceTransport {
public:
    Json get_debug_info() const override { return {{"backend", "null"}}; }
};
