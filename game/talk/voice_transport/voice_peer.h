#pragma once
#include "engine/sound/sound_player.h"
#include "game/talk/voice_links/peer_connection.h"
#include "game/talk/voice_transport/voice_jitter_buffer.h"
#include "game/talk/voice_transport/voice_transport.h"

/// The connection to another player. Plays the player's voice and detects when they speak.
class VoicePeer : public Object {
public:
    using State = VoiceTransport::PeerState;
    using Info = VoiceTransport::PeerInfo;
    static constexpr int ICE_BATCH_MS = 150; ///< how long candidates are collected before sending them
    static constexpr double SPEAKING_DB = -48; ///< the player speaks if the sound is louder
    static constexpr int SPEAKING_RELEASE_MS = 350; ///< how long quieter sound lasts until the player is silent
    static constexpr double GENERATOR_BUFFER_SEC = 0.5;

    VoicePeer(PeerConnections& connections, std::string user_id, const std::string& self_user_id, Json ice_servers,
        std::string bus_name);
    ~VoicePeer() override;

    const std::string user_id;
    const bool is_offerer; ///< of two players, the one whose id comes first makes the offer

    // Connecting
    /// Used for the next attempt. The first one may have started before the servers were known.
    void set_ice_servers(Json ice_servers) { _ice_servers = std::move(ice_servers); }
    bool start_offer();
    void handle_offer(const std::string& sdp);
    void handle_answer(const std::string& sdp);
    void handle_ice(const Json& candidates);
    void close();
    bool has_connection() const { return _connection != nullptr; }
    State state = State::DISCONNECTED;
    void set_state(State next);

    // For deciding when to try again; all times are the clock's milliseconds
    std::int64_t state_since_ms = 0, negotiation_started_ms = 0;
    int attempts = 0; ///< since the last success
    std::int64_t next_retry_ms = 0;
    bool gave_up = false;

    // Talking
    /// Plays the voice and sends candidates. Call this often, especially while is_busy().
    void poll();
    bool is_busy() const { return _playback.is_playing() || _jitter.queued_frames() > 0; }
    bool send_audio(std::string packet);
    void send_info(const Info& info);
    /// An excluded player doesn't hear the one on this device any more, as if the microphone here were closed.
    void set_excluded(bool excluded);
    // The voice is only played if neither is set
    void set_muted(bool muted); ///< this player is muted
    void set_output_muted(bool muted); ///< all players are
    bool speaking = false;
    double level = 0; ///< 0 to 1, while the player speaks
    Info remote_info;
    struct {
        int rx = 0, rx_bad = 0, tx = 0, tx_dropped = 0;
    } stats; ///< packets
    Json get_debug_info() const;

    // All begin with `user_id`
    Signal<std::string, std::string, Json> signal_out; ///< kind, and data for the match to deliver to the player
    Signal<std::string, State> state_changed;
    Signal<std::string, bool, double> speaking_changed; ///< level from 0 to 1
    Signal<std::string, Info> info_changed;

    Signal<> audio_received;

private:
    bool _connect();
    bool _take_description(const char* type, const std::string& sdp);
    void _add_candidate(const PeerConnection::Candidate& candidate);
    void _send_candidates();
    void _on_connection_changed();
    void _receive(PeerConnection::Channel channel, const std::string& packet);
    void _handle_info(const std::string& text);
    void _play_received();
    void _play(const VoiceCodec::Samples& frame);
    int _samples_left();
    void _stop_playing();
    void _stop_speaking();

    PeerConnections& _connections;
    Json _ice_servers;
    std::unique_ptr<PeerConnection> _connection;
    bool _is_described = false; ///< the other device's description has arrived
    std::vector<PeerConnection::Candidate> _early_candidates; ///< of the other device, until then
    Json _own_candidates = Json::array();
    std::int64_t _send_candidates_at = 0;
    std::optional<Info> _own_info;
    bool _has_sent_info = false;
    bool _is_muted = false, _is_output_muted = false, _is_excluded = false;
    VoiceJitterBuffer _jitter;
    std::shared_ptr<SoundStream> _stream;
    SoundPlayer _playback;
    std::int64_t _voiced_at = 0; ///< when the player was last loud enough to be speaking
};
