#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "game/talk/voice_transport/voice_capture.h"
#include "game/talk/voice_transport/voice_peer.h"
#include "game/talk/voice_transport/voice_vad.h"

/// Carries voices directly from each player to every other one.
///
/// If a player can't be reached, it tries a few more times, then gives up until that player sends "hello" again.
class VoiceTransportWebRTC final : public VoiceTransport {
public:
    static constexpr const char* DEFAULT_PLAYBACK_BUS = "Voix";
    /// When to try to connect again: if no "hello" has come, if an attempt takes too long, and if a lost connection
    /// doesn't come back by itself.
    static constexpr int OFFER_WAIT_FOR_HELLO_MS = 3000, CONNECT_TIMEOUT_MS = 15'000, DISCONNECTED_GRACE_MS = 4000;
    static constexpr int MAX_ATTEMPTS = 4;
    static constexpr std::array RETRY_BACKOFF_MS = {2000, 4000, 8000, 16'000};
    static constexpr double ECHO_MARGIN_DB = 15; ///< how much louder the player must be while others speak
    static constexpr std::size_t PREROLL_FRAMES = 2; ///< sent before the first word, which is detected a little late
    static constexpr int LEVEL_EMIT_INTERVAL_MS = 66;

    VoiceTransportWebRTC(std::unique_ptr<PeerConnections> connections, std::shared_ptr<Microphone> microphone);
    /// Once the microphone is opened, others hear this tone instead; 0: none.
    void set_test_tone(double hertz) { _capture.test_tone_hz = hertz; }

    bool is_available() const override { return true; }
    void join_channel(const std::string& room_id, const std::string& self_user_id,
        const std::vector<std::string>& peers, const Json& ice_servers) override;
    void leave_channel() override;
    void add_peer(const std::string& user_id) override;
    void remove_peer(const std::string& user_id) override;
    void receive_signal(const std::string& from_user_id, const std::string& kind, const Json& data) override;
    void set_ice_servers(const Json& ice_servers) override;
    PeerState get_peer_state(const std::string& user_id) const override;

    Task<bool> set_microphone_enabled(bool enabled) override;
    void set_transmit_mode(TransmitMode mode) override { _transmit_mode = mode; }
    void set_input_gain(double linear) override { _capture.set_gain(linear); }
    void set_vad_sensitivity(double value) override { _vad.sensitivity = std::clamp(value, 0.0, 1.0); }
    void set_echo_reduction(bool enabled) override;
    void set_local_info(const PeerInfo& info) override;
    void set_peer_excluded(const std::string& user_id, bool excluded) override;

    void set_peer_muted(const std::string& user_id, bool muted) override;
    void set_output_muted(bool muted) override;
    void set_output_volume(double linear) override;

    Json get_debug_info() const override;

private:
    void ready() override;
    VoicePeer* _find(const std::string& user_id) const;
    bool _create_peer(const std::string& user_id);
    void _say_hello(const std::string& user_id) { signal_out.emit(user_id, "hello", Json::object()); }

    // Regular steps
    void _step();
    void _schedule_next_step();
    void _supervise(VoicePeer& peer);
    bool _needs_retry(const VoicePeer& peer) const;

    // The player's voice
    void _close_microphone();
    void _process_frame(VoiceCodec::Samples frame, double level_db);
    void _send(const VoiceCodec::Samples& frame, int flags);
    void _set_speaking(bool speaking);
    void _report_level(double level);

    const std::unique_ptr<PeerConnections> _connections;
    VoiceCapture _capture;
    VoiceVad _vad;
    std::vector<std::unique_ptr<VoicePeer>> _peers;
    std::string _self_id, _room_id;
    bool _is_in_room = false;
    std::int64_t _joined_at = 0; ///< in milliseconds
    Json _ice_servers = Json::array();
    bool _is_microphone_enabled = false;
    Generation _openings; ///< attempts to open the microphone
    TransmitMode _transmit_mode = OFF;
    bool _is_output_muted = false;
    std::vector<std::string> _muted; ///< players
    bool _reduces_echo = true;
    PeerInfo _local_info;
    int _seq = 0; ///< of the next packet
    bool _is_sending = false;
    std::vector<VoiceCodec::Samples> _preroll; ///< the latest frames that were not sent
    bool _is_speaking = false;
    double _input_level = 0;
    std::int64_t _level_reported_at = 0; ///< in milliseconds
    int _frames_sent = 0;
    std::int64_t _busy_microseconds = 0; ///< for the debug information
    Timer _next_step;
};
