/*
 * Keeps three things in step: the state of the player's microphone, what the voice transport
 * captures and sends, and what the interface and the other players are told. Settings, keys, scene
 * changes and device signals all end in _set_transmit_mode, which derives the transmit mode from
 * the shared fields, so it must run after one of them has changed. Opening waits for the
 * permission and then for the transport, and everything can change meanwhile; tokens from
 * _openings, _suspensions and _tests show after each wait whether the work still counts. The
 * microphone test borrows the same transport, but only outside a channel.
 */
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/line_watch.h"
#include "game/talk/voice/voice_chat_manager.h"

// The player's own microphone, and the notices about it.

void VoiceChatManager::_follow_settings()
{
    auto& settings = service<SettingsManager>();
    _input_mode = InputMode(settings.voice_input_mode.get());
    _is_output_enabled = settings.voice_chat_enabled;
    _transport.set_output_muted(!_is_output_enabled);
    // Applies the present value at once, because the signal only reports later changes. The inner
    // lambda copies `apply`, since it outlives this call.
    const auto follow = [this](Signal<double>& changed, double now, void (VoiceTransport::*apply)(double)) {
        (_transport.*apply)(now);
        changed.connect(this, [this, apply](double value) { (_transport.*apply)(value); });
    };
    follow(settings.voice_volume_changed, settings.voice_volume, &VoiceTransport::set_output_volume);
    follow(settings.voice_mic_gain_changed, settings.voice_mic_gain, &VoiceTransport::set_input_gain);
    follow(
        settings.voice_vad_sensitivity_changed, settings.voice_vad_sensitivity, &VoiceTransport::set_vad_sensitivity);
    _transport.set_echo_reduction(settings.voice_echo_reduction);
    settings.voice_echo_reduction_changed.connect(
        this, [this](bool enabled) { _transport.set_echo_reduction(enabled); });
    settings.voice_chat_enabled_changed.connect(this, &VoiceChatManager::_on_output_setting);
    settings.voice_input_mode_changed.connect(this, [this](int mode) {
        // The mode is stored even when it is the same; only a real change goes on to reset the key
        // and the transmission.
        if (std::exchange(_input_mode, InputMode(mode)) == mode)
            return;
        // A key held during the switch must not count later: without this, going back to
        // push-to-talk could put the player on air with no key pressed.
        _is_push_to_talk_pressed = false;
        _set_transmit_mode();
        // The state is the same as before, but listeners of this signal also learn in this way
        // that the mode has changed.
        mic_state_changed.emit(_mic_state);
    });
}

void VoiceChatManager::set_output_enabled(bool enabled)
{
    // Only writes the setting; the change comes back through voice_chat_enabled_changed to
    // _on_output_setting, so a change made in the settings takes the same path.
    service<SettingsManager>().voice_chat_enabled = enabled;
}

void VoiceChatManager::set_input_mode(InputMode mode)
{
    service<SettingsManager>().voice_input_mode = mode;
}

void VoiceChatManager::_on_output_setting(bool enabled)
{
    if (std::exchange(_is_output_enabled, enabled) == enabled)
        return;
    _transport.set_output_muted(!enabled);
    output_enabled_changed.emit(enabled);
    _publish_local_info();
    // Loops over a copy, because a listener may change _participants while the signals are sent.
    for (const VoiceParticipant& participant : std::vector(_participants))
        participant_changed.emit(participant.seat);
    if (is_channel_active())
        _notify(enabled ? "Chat vocal réactivé" : "Chat vocal coupé — tu n'entends plus personne", NoticeLevel::INFO);
    _trace("écoute : {}", enabled ? "ON" : "OFF");
}

// Opening and closing -----------------------------------------------------------------------------------------------

Task<> VoiceChatManager::set_mic_enabled(bool enabled, bool user_initiated)
{
    if (enabled)
        co_await _enable_mic(user_initiated);
    else
        _disable_mic(user_initiated);
}

Task<> VoiceChatManager::_enable_mic(bool user_initiated)
{
    if (_mic_state == ACTIVE || _mic_state == ENABLING)
        co_return;
    if (!is_channel_active()) {
        _set_mic_state(UNAVAILABLE);
        co_return;
    }
    if (!is_supported()) {
        _set_mic_state(UNAVAILABLE);
        _notify("Chat vocal indisponible sur cet appareil", NoticeLevel::ALERT);
        co_return;
    }
    // From here on, each co_await may be overtaken: _disable_mic ends this opening, and _on_error
    // can replace ENABLING with ERROR. Whoever did that has already set the state, so a void
    // opening leaves without touching it or raising a notice.
    const auto opening = _openings.begin();
    const auto is_void = [&] { return !opening.is_current() || _mic_state != ENABLING; };
    _set_mic_state(ENABLING);
    const PermissionState permission = co_await _permission.request();
    if (is_void())
        co_return;
    _set_permission_state(permission);
    if (permission != VoicePermission::GRANTED) {
        _set_mic_state(UNAVAILABLE);
        _notify(permission == VoicePermission::DENIED_PERMANENTLY
                ? "Micro bloqué — autorise-le dans les réglages de l'appareil"
                : "Micro refusé — tu entends toujours les autres",
            NoticeLevel::ALERT);
        _trace("micro : permission refusée ({})", PERMISSIONS[permission]);
        co_return;
    }
    bool is_open = false;
    while (!is_open && !_is_suspended) { // if suspended, it is opened later
        // Remembers the current stretch between suspensions. If a suspension ends it while the
        // transport is opening, a failure is no real error: the loop tries again if the game is
        // already back, or else leaves the opening to _refresh_suspension.
        const auto attempt = _suspensions.now();
        is_open = co_await _transport.set_microphone_enabled(true);
        if (is_void())
            co_return;
        if (!is_open && attempt.is_current()) {
            _set_mic_state(ERROR);
            _notify("Impossible d'ouvrir le micro", NoticeLevel::ERROR);
            co_return;
        }
    }
    // Also reached while suspended, with the microphone still closed. ACTIVE then means that the
    // player wants it open, which is what _refresh_suspension checks on return.
    _set_mic_state(ACTIVE);
    if (user_initiated)
        service<SettingsManager>().voice_mic_enabled = true;
    // Players must also know it if the microphone opens by itself: the others can be strangers.
    if (_input_mode == PUSH_TO_TALK)
        _notify("Micro prêt — maintiens le bouton (ou V) pour parler", NoticeLevel::INFO);
    else
        _notify("Micro activé — les autres t'entendent quand tu parles", NoticeLevel::SUCCESS);
    // Must follow the change to ACTIVE, since is_on_air is false before it. If the push-to-talk
    // button is still held, transmission starts here.
    _set_transmit_mode();
    _publish_local_info();
    _trace("micro : activé ({})", MODES[_input_mode]);
}

void VoiceChatManager::_disable_mic(bool user_initiated)
{
    // Makes an _enable_mic that is still waiting give up when it resumes, so that it can't open
    // the microphone again after this.
    _openings.end_all();
    _transport.set_transmit_mode(VoiceTransport::OFF);
    // A running test uses the same microphone, so it stays open until stop_mic_test.
    if (!_is_testing)
        _transport.set_microphone_enabled(false);
    _is_push_to_talk_pressed = false;
    // Read before the state changes, so that the notice and the trace appear only if the
    // microphone was really on, not when an opening was cancelled.
    const bool was_active = _mic_state == ACTIVE;
    _set_mic_state(DISABLED);
    if (user_initiated) {
        service<SettingsManager>().voice_mic_enabled = false;
        if (was_active)
            _notify("Micro coupé — plus rien n'est envoyé", NoticeLevel::INFO);
    }
    _publish_local_info();
    if (was_active)
        _trace("micro : coupé");
}

/// Opens the microphone if it was open the last time, the permission is granted, and somebody is there to hear the
/// player.
void VoiceChatManager::_enable_mic_by_itself()
{
    // is_granted doesn't ask the player, so no system dialogue can appear unprompted. Push-to-talk
    // is left out because there the first press opens the microphone.
    if (service<SettingsManager>().voice_mic_enabled && _input_mode == VOICE_ACTIVATION && _permission.is_granted()
        && is_supported() && _has_others())
        set_mic_enabled(true, false);
}

void VoiceChatManager::_set_mic_state(MicState state)
{
    if (std::exchange(_mic_state, state) == state)
        return;
    mic_state_changed.emit(state);
    if (const VoiceParticipant* self = _find(_self_id))
        participant_changed.emit(self->seat);
}

void VoiceChatManager::_set_permission_state(PermissionState state)
{
    if (std::exchange(_permission_state, state) != state)
        permission_state_changed.emit(state);
}

bool VoiceChatManager::is_on_air() const
{
    return _mic_state == ACTIVE && !_is_suspended && is_channel_active()
        && (_input_mode == VOICE_ACTIVATION || _is_push_to_talk_pressed);
}

void VoiceChatManager::_set_transmit_mode()
{
    // For example, with an active microphone in an open channel, voice activation gives
    // VOICE_ACTIVATED, push-to-talk gives OPEN while the button is held and OFF once it is
    // released. Suspension gives OFF in both modes.
    _transport.set_transmit_mode(!is_on_air() ? VoiceTransport::OFF
            : _input_mode == PUSH_TO_TALK     ? VoiceTransport::OPEN
                                              : VoiceTransport::VOICE_ACTIVATED);
}

void VoiceChatManager::_publish_local_info()
{
    // Tells the others that the microphone is on, not that the player is speaking: it stays true
    // between two presses of push-to-talk and during a suspension.
    const VoiceTransport::PeerInfo info{_mic_state == ACTIVE, !_is_output_enabled};
    _transport.set_local_info(info);
    VoiceParticipant* self = _find(_self_id);
    if (!self || (self->mic == info.mic && self->deaf == info.deaf))
        return;
    self->mic = info.mic;
    self->deaf = info.deaf;
    participant_changed.emit(self->seat);
}

// Keys and the device -----------------------------------------------------------------------------------------------

void VoiceChatManager::_follow_device()
{
    tree().scene_changed.connect(this, &VoiceChatManager::_refresh_suspension);
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) { return _on_input(event); });
    // Returns false so that the release still reaches the other listeners.
    tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) {
        _on_key_up(event);
        return false;
    });
    auto* device = find_service<Device>();
    if (!device)
        return;
    const auto leave = [this](bool is_in_background) {
        return [this, is_in_background] {
            _is_in_background = is_in_background;
            _refresh_suspension();
        };
    };
    device->paused.connect(this, leave(true));
    device->resumed.connect(this, leave(false));
    device->focus_lost.connect(this, [this] { set_push_to_talk_pressed(false); }); // another window gets the release
    // On mobile systems, losing the focus suspends the microphone like a pause. Elsewhere it only
    // releases push-to-talk, so voice activation goes on behind another window.
    if (_permission.is_mobile()) {
        device->focus_lost.connect(this, leave(true));
        device->focus_gained.connect(this, leave(false));
    }
}

bool VoiceChatManager::_on_input(const InputEvent& event)
{
    if (!is_channel_active() || !tree().input().starts(PTT_ACTION, event))
        return false;
    if (_input_mode == PUSH_TO_TALK)
        set_push_to_talk_pressed(true);
    else
        toggle_mic();
    return true;
}

/// Wherever the key is released, even in a text field, which consumes its keys.
void VoiceChatManager::_on_key_up(const InputEvent& event)
{
    // The action is matched against key presses, so the release is compared as if it were a press
    // of the same key.
    InputEvent press = event;
    press.kind = InputEvent::Kind::KEY_DOWN;
    if (event.kind == InputEvent::Kind::KEY_UP && tree().input().starts(PTT_ACTION, press))
        set_push_to_talk_pressed(false);
}

void VoiceChatManager::set_push_to_talk_pressed(bool pressed)
{
    if (std::exchange(_is_push_to_talk_pressed, pressed) == pressed)
        return;
    // The first press also opens the microphone; if it is already open or opening, _enable_mic
    // returns at once.
    if (pressed && _input_mode == PUSH_TO_TALK)
        set_mic_enabled(true);
    _set_transmit_mode();
}

/// The microphone is suspended while the player can't see that it is open: if the game is in the background, or on
/// screens without the microphone button.
void VoiceChatManager::_refresh_suspension()
{
    const Node* scene = tree().current_scene();
    const std::string path = scene ? scenes::path_of(*scene) : "";
    // Loading and the lobby lie under the same folder as the menus, but keep the microphone.
    const bool is_among_menus =
        path.starts_with("scenes/ui/") && path != NavStack::LOADING_SCENE && path != MatchEntry::LOBBY_SCENE;
    const bool suspended = _is_in_background || is_among_menus;
    if (std::exchange(_is_suspended, suspended) == suspended)
        return;
    if (suspended) {
        // Comes before the microphone is closed, so that an opening in progress sees its attempt
        // as outdated and doesn't report an error.
        _suspensions.end_all();
        _transport.set_transmit_mode(VoiceTransport::OFF);
        _transport.set_microphone_enabled(false);
        _is_push_to_talk_pressed = false;
    } else {
        // _mic_state survives the suspension, so ACTIVE is enough to know that it must be
        // reopened. While ENABLING, the loop in _enable_mic does that itself.
        if (_mic_state == ACTIVE)
            _transport.set_microphone_enabled(true);
        _set_transmit_mode();
    }
    _trace("arrière-plan : {}", suspended ? "micro suspendu" : "reprise");
}

// Testing the microphone --------------------------------------------------------------------------------------------

Task<bool> VoiceChatManager::start_mic_test()
{
    if (_is_testing)
        co_return true;
    if (is_channel_active() || !is_supported())
        co_return false;
    const auto test = _tests.begin();
    const PermissionState permission = co_await _permission.request();
    if (!test.is_current())
        co_return false;
    _set_permission_state(permission);
    // A channel may have become active during the wait, and then the microphone belongs to it.
    if (permission != VoicePermission::GRANTED || is_channel_active())
        co_return false;
    // The test must not send anything, so transmission is off before the microphone opens.
    _transport.set_transmit_mode(VoiceTransport::OFF);
    const bool is_open = co_await _transport.set_microphone_enabled(true);
    if (!is_open || !test.is_current())
        co_return false;
    _is_testing = true;
    _trace("test micro : démarré");
    co_return true;
}

void VoiceChatManager::stop_mic_test()
{
    _tests.end_all(); // also one that still waits for the permission
    if (std::exchange(_is_testing, false))
        _trace("test micro : arrêté");
    // In a channel, the microphone may be in use for talking and is left alone.
    if (!is_channel_active())
        _transport.set_microphone_enabled(false);
}

// Notices -----------------------------------------------------------------------------------------------------------

void VoiceChatManager::_on_error(const std::string& code, const std::string& message)
{
    log_warning("VoiceChatManager: {} — {}", code, message);
    if (code == "mic_no_signal")
        _notify(tr("Aucun son capté — vérifie ton micro (%s)", settings_hint()), NoticeLevel::ALERT);
    else if (code == "mic_start_failed") {
        // Leaving ENABLING also voids an _enable_mic that is still waiting, so the player gets one
        // notice instead of two.
        _set_mic_state(ERROR);
        _publish_local_info();
        _notify("Impossible d'ouvrir le micro", NoticeLevel::ERROR);
    } else if (code == "peer_unreachable" && !LineWatch::is_waiting()) // otherwise the player is offline
        _notify("Vocal : un joueur est injoignable (réseau)", NoticeLevel::ALERT);
    error_raised.emit(code, message);
}

void VoiceChatManager::_notify(const std::string& text, NoticeLevel level)
{
    const std::int64_t now = tree().clock().milliseconds();
    // Each text has its own time. Dropped repeats don't renew it, so an error that keeps coming is
    // shown again after every NOTICE_REPEAT_MS instead of being silenced for good.
    const auto [last, is_first] = _noticed_at.try_emplace(text, now);
    if (!is_first && now - last->second < NOTICE_REPEAT_MS)
        return;
    last->second = now;
    notice_raised.emit(text, int(level));
}
