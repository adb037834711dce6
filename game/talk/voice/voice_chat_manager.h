#pragma once
#include "engine/base/flow.h"
#include "engine/base/log.h"
#include "engine/scene/input.h"
#include "game/table/feedback/voice_notices.h"
#include "game/table/hud/seats/seat_mutes.h"
#include "game/talk/voice/voice_permission.h"
#include "game/talk/voice_transport/voice_transport.h"
#include <map>
#include <set>

/// A player in the voice chat, which includes the one at this device.
struct VoiceParticipant {
    std::string user_id;
    int seat = -1; ///< in a private room, the seat that the player will have
    std::string name;
    bool is_local = false;
    VoiceTransport::PeerState state = VoiceTransport::CONNECTING;
    bool mic = false; ///< the microphone is open
    bool deaf = false; ///< the player has switched off all voices
    bool speaking = false;
    double level = 0; ///< 0 to 1
    bool muted = false; ///< by the player at this device
};

/// The voice chat of an online match, which starts in its private room: its participants, the muted ones, and the
/// player's own microphone.
///
/// The player can mute others for as long as both are there. Blocked players are muted from the start. The microphone
/// is only open in a match or private room, or during a test, and only while the player sees the game.
class VoiceChatManager final : public Node, public VoiceMutes, public VoiceNotices {
public:
    enum ChannelState { CLOSED, JOINING, OPEN }; ///< JOINING: connected to nobody yet
    /// UNAVAILABLE: no channel, no permission, or no voice chat on this device. ERROR: the microphone doesn't work.
    enum MicState { DISABLED, ENABLING, ACTIVE, UNAVAILABLE, ERROR };
    enum InputMode { VOICE_ACTIVATION, PUSH_TO_TALK };
    enum class NoticeLevel { INFO, SUCCESS, ALERT, ERROR };
    using PermissionState = VoicePermission::State;

    static constexpr std::string_view PTT_ACTION = "voice_push_to_talk";
    /// How many signals are kept, and for how long, if they arrive before this device's channel is open.
    static constexpr std::size_t PENDING_SIGNAL_MAX = 48;
    static constexpr int PENDING_SIGNAL_TTL_MS = 10'000;
    static constexpr int NOTICE_REPEAT_MS = 8000; ///< the same notice isn't shown again within this time

    explicit VoiceChatManager(std::unique_ptr<VoiceTransport> transport);

    // Participants
    /// The player can talk to others now.
    bool is_available() const;
    /// This device supports voice chat.
    bool is_supported() const { return _transport.is_available(); }
    bool is_channel_active() const { return _channel_state != CLOSED; }
    ChannelState get_channel_state() const { return _channel_state; }
    /// Returns the other participants, sorted by seat.
    std::vector<VoiceParticipant> get_roster() const;
    std::optional<VoiceParticipant> get_participant_for_seat(int seat) const;
    std::optional<VoiceParticipant> get_local_participant() const;
    Signal<ChannelState> channel_state_changed;
    Signal<> roster_changed;
    Signal<int>& participant_changed = seat_changed;
    Signal<int, bool, double> speaking_changed; ///< seat, whether the player is speaking, and the level from 0 to 1

    // Muting
    bool is_muted(const std::string& user_id) const { return _muted.contains(user_id); }
    void mute_player(const std::string& user_id);
    void unmute_player(const std::string& user_id);
    void toggle_player_muted(const std::string& user_id);
    Signal<std::string, bool> peer_muted_changed; ///< user id, and whether the player is muted now
    bool is_output_enabled() const { return _is_output_enabled; }
    void set_output_enabled(bool enabled);
    Signal<bool> output_enabled_changed;

    // The player's microphone
    MicState get_mic_state() const { return _mic_state; }
    /// If the player has asked for it (`user_initiated`), they are notified, and the choice is kept for later matches.
    Task<> set_mic_enabled(bool enabled, bool user_initiated = true);
    void toggle_mic() { set_mic_enabled(_mic_state != ACTIVE && _mic_state != ENABLING); }
    InputMode get_input_mode() const { return _input_mode; }
    void set_input_mode(InputMode mode);
    void set_push_to_talk_pressed(bool pressed);
    bool is_push_to_talk_pressed() const { return _is_push_to_talk_pressed; }
    /// True if others would hear the player now.
    bool is_on_air() const;
    Signal<MicState> mic_state_changed; ///< also emitted when the input mode changes
    Signal<double> input_level_changed; ///< 0 to 1
    Signal<std::string, std::string> error_raised; ///< see VoiceTransport

    /// Tests the microphone outside of matches. `input_level_changed` reports the level that would be sent. Returns
    /// false if the player doesn't allow it, or if it doesn't work.
    Task<bool> start_mic_test();
    void stop_mic_test();
    bool is_mic_test_active() const { return _is_testing; }

    // The system's permission
    PermissionState get_permission_state() const { return _permission_state; }
    Signal<PermissionState> permission_state_changed;
    bool open_device_settings() { return _permission.open_app_settings(); }
    std::string settings_hint() const { return _permission.settings_hint(); }

    // Used by the player card
    bool is_offered(int seat) const override;
    bool is_seat_muted(int seat) const override;
    void set_seat_muted(int seat, bool muted) override;
    std::string voice_state(int seat) const override;

    // For developers
    Json get_debug_snapshot() const;
    bool is_traced = false; ///< writes what happens here to the log
    /// Pretends that these players are in a match. The microphone is open if the local participant's is.
    void pretend_for_tests(std::vector<VoiceParticipant> participants);

private:
    void ready() override;

    static constexpr const char* MODES[] = {"VOICE_ACTIVATION", "PUSH_TO_TALK"};
    static constexpr const char* PERMISSIONS[] = {"UNKNOWN", "GRANTED", "DENIED", "DENIED_PERMANENTLY"};
    template <class... Arguments> void _trace(fmt::format_string<Arguments...> form, Arguments&&... arguments) const
    {
        if (is_traced)
            log_info("[Voice] {}", fmt::format(form, std::forward<Arguments>(arguments)...));
    }

    // The channel: voice_chat_manager.cpp
    struct Entry {
        std::string user_id;
        int seat = -1;
        std::string name;
    };
    struct EarlySignal {
        std::int64_t arrived_at = 0; ///< in milliseconds
        std::string from, kind;
        Json data;
    };
    void _connect_match();
    bool _may_open() const;
    void _on_match_started(const std::map<std::string, int>& seat_of_user);
    void _on_lobby_state();
    void _synchronize(const std::vector<Entry>& entries);
    bool _remove(const std::string& user_id);
    void _mute_if_blocked(const std::string& user_id);
    void _follow_blocks();
    void _apply_mute(const std::string& user_id);
    void _open_channel(const std::vector<Entry>& entries);
    void _close_channel(const char* reason);
    void _lose_connection();
    void _refresh_channel_state();
    void _set_channel_state(ChannelState state);
    void _on_player_left(int seat, const std::string& reason);
    void _handle_signal(const std::string& from, const std::string& kind, const Json& data);
    void _forget_player();
    VoiceParticipant* _find(const std::string& user_id);
    const VoiceParticipant* _at(int seat) const;
    bool _has_others() const;

    // Events of the transport: voice_chat_manager.cpp
    void _connect_transport();
    void _on_peer_state(const std::string& user_id, VoiceTransport::PeerState state);
    void _on_speaking(const std::string& user_id, bool speaking, double level);
    void _on_peer_info(const std::string& user_id, const VoiceTransport::PeerInfo& info);

    // The microphone: voice_chat_microphone.cpp
    void _follow_settings();
    void _on_output_setting(bool enabled);
    void _follow_device();
    bool _on_input(const InputEvent& event);
    void _on_key_up(const InputEvent& event);
    Task<> _enable_mic(bool user_initiated);
    void _disable_mic(bool user_initiated);
    void _enable_mic_by_itself();
    void _set_mic_state(MicState state);
    void _set_permission_state(PermissionState state);
    void _set_transmit_mode();
    void _publish_local_info();
    void _refresh_suspension();
    void _on_error(const std::string& code, const std::string& message);
    void _notify(const std::string& text, NoticeLevel level);

    VoiceTransport& _transport;
    VoicePermission _permission;

    bool _pretends = false; ///< for tests
    ChannelState _channel_state = CLOSED;
    std::string _match_id, _self_id; ///< of the channel
    std::vector<VoiceParticipant> _participants; ///< in the order in which they came
    std::set<std::string> _muted;
    std::set<std::string> _unmuted; ///< unmuted by the player although they are blocked
    /// The mutes of a match to which the connection was lost. They apply again when the player returns to it.
    struct Interrupted {
        std::string match_id;
        std::set<std::string> muted, unmuted;
    } _interrupted;
    Json _ice_servers;
    std::vector<EarlySignal> _early_signals; ///< from players whose channel opened earlier

    MicState _mic_state = DISABLED;
    InputMode _input_mode = VOICE_ACTIVATION;
    PermissionState _permission_state = VoicePermission::UNKNOWN;
    Generation _openings; ///< attempts to open the microphone for the channel
    bool _is_output_enabled = true;
    bool _is_push_to_talk_pressed = false;
    bool _is_in_background = false;
    bool _is_suspended = false; ///< the microphone is closed until the player sees the game again
    Generation _suspensions; ///< changes when the microphone is suspended, which also ends an attempt to open it
    bool _is_testing = false;
    Generation _tests;
    std::map<std::string, std::int64_t> _noticed_at; ///< in milliseconds, by text
};
