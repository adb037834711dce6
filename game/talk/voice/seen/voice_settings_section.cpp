/*
 * Builds the rows of the voice settings and runs the microphone test. The constructor creates the
 * rows and keeps pointers to those that change later; ready() then ties them to the settings, the
 * voice chat and the device. Switching the test button on leads to _begin_test(). Switching it
 * off, leaving, hiding the section, a language change or a failed start leads to _end_test(),
 * which also restores the usual status text.
 */
#include "game/talk/voice/seen/voice_settings_section.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/slider.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/kit/part.h"
#include "game/talk/voice/voice_chat_manager.h"

// Climbs from a widget to the ancestor that sits directly in a Tray, so that a whole row can be
// hidden and not just its slider or button. The widget must already be inside a Tray, because the
// loop has no other end.
static Control& _row_of(Control& part)
{
    Node* row = &part;
    while (!dynamic_cast<Tray*>(row->parent()))
        row = row->parent();
    return static_cast<Control&>(*row);
}

VoiceSettingsSection::VoiceSettingsSection() : SettingsSection("mic", "Chat vocal")
{
    auto& settings = service<SettingsManager>();
    add_switch("VoiceListenCheck", "Entendre les autres", "Dans les parties en ligne et leurs salons.",
        settings.voice_chat_enabled);
    add_slider("VoiceVolumeSlider", "Volume des voix", settings.voice_volume);
    add_choice("VoiceModeOption", "Micro", "", settings.voice_input_mode,
        {{"Détection de la voix", VoiceChatManager::VOICE_ACTIVATION},
            {"Appuyer pour parler (V)", VoiceChatManager::PUSH_TO_TALK}});
    _sensitivity =
        &_row_of(add_slider("VoiceSensitivitySlider", "Sensibilité au murmure", settings.voice_vad_sensitivity));
    _sensitivity->set_name("VoiceSensitivityRow");
    add_slider("VoiceGainSlider", "Volume de ton micro", settings.voice_mic_gain).set_range(0.25, 2, 0.05);
    add_switch("VoiceEchoCheck", "Réduire l'écho", "Le son du jeu ne repart pas dans ton micro.",
        settings.voice_echo_reduction);
    _test = &add_action("VoiceTestButton", "Essayer le micro", "", "Essayer");
    _test->set_toggle(true);
    // Relies on the layout that add_action() builds: the first child beside the button must be the
    // Column with the texts. The level bar and the status are added there, below the title.
    auto& texts = static_cast<Column&>(_test->parent()->child(0));
    texts.set_gap(6);
    _level = &add_part<ProgressTrack>(texts, "VoiceLevelBar");
    _status = &add_part<Label>(texts, "VoiceStatusLabel", "", "BodyS");
    _status->set_wrap(true);
    auto& open = add_action("VoiceDeviceSettingsButton", "Autorisation du micro", "", "Ouvrir");
    open.pressed.connect(this, [] { service<VoiceChatManager>().open_device_settings(); });
    _device_settings = &_row_of(open);
    refresh();
}

void VoiceSettingsSection::ready()
{
    auto& settings = service<SettingsManager>();
    auto& voices = service<VoiceChatManager>();
    const auto show_sensitivity = [this](int mode) {
        _sensitivity->set_visible(mode == VoiceChatManager::VOICE_ACTIVATION);
    };
    settings.voice_input_mode_changed.connect(this, show_sensitivity);
    // The signal only reports later changes, so the current mode is applied once by hand.
    show_sensitivity(settings.voice_input_mode);
    // During a test the status line belongs to the test, whose own question for the permission can
    // change this state. _end_test() refreshes the status afterwards.
    voices.permission_state_changed.connect(this, [this] {
        if (!_is_testing)
            _refresh_status();
    });
    voices.input_level_changed.connect(this, &VoiceSettingsSection::_show_level);
    voices.error_raised.connect(this, &VoiceSettingsSection::_on_error);
    _test->toggled.connect(this, [this](bool is_on) {
        if (is_on)
            _begin_test();
        else
            _end_test();
    });
    shown_changed.connect(this, [this] {
        if (!is_shown())
            _end_test();
    });
    if (auto* device = find_service<Device>())
        device->paused.connect(this, [this, &voices] {
            if (voices.get_permission_state() == VoicePermission::GRANTED)
                _end_test(); // otherwise, the system's question has paused the game
        });
    _refresh_status();
}

void VoiceSettingsSection::leave()
{
    _end_test();
}

/// Also ends the test: its result may be a text that was composed in the former language.
void VoiceSettingsSection::language_change()
{
    SettingsSection::language_change();
    _end_test();
}

void VoiceSettingsSection::_refresh_status()
{
    const auto& voices = service<VoiceChatManager>();
    const auto permission = voices.get_permission_state();
    const bool is_denied = permission == VoicePermission::DENIED;
    const bool is_blocked = permission == VoicePermission::DENIED_PERMANENTLY;
    _device_settings->set_visible(is_denied || is_blocked);
    _test->set_disabled(!voices.is_supported());
    // The order matters: a device without voice chat is reported before any permission, since
    // granting one wouldn't help there.
    _status->set_text(!voices.is_supported() ? "Chat vocal indisponible sur cet appareil."
            : is_blocked                     ? "Micro bloqué — autorise-le dans les réglages de l'appareil."
            : is_denied                      ? "Micro refusé — tu peux toujours écouter les autres."
                                             : "Le chat vocal s'active tout seul en partie en ligne.");
}

// Testing the microphone --------------------------------------------------------------------------------------------

Task<> VoiceSettingsSection::_begin_test()
{
    auto& voices = service<VoiceChatManager>();
    // A channel already uses the microphone, so no test starts during a match; the button goes
    // back to off and the status says where the level can be seen.
    if (voices.is_channel_active()) {
        _test->set_on(false);
        _status->set_text("En partie : le bouton micro montre ton niveau en direct.");
        co_return;
    }
    _has_heard = false;
    // Set before the wait below, so that _end_test() also works while the system still asks for
    // the permission.
    _is_testing = true;
    _status->set_text("Parle : la barre doit bouger.");
    // The player may stop this test and start another before the wait is over. The token then is
    // no longer current, and the late failure of the first test doesn't end the second.
    const auto test = _tests.begin();
    if (!co_await voices.start_mic_test() && test.is_current())
        _end_test();
}

void VoiceSettingsSection::_end_test()
{
    // Several events can end the same test, and switching the button off below may lead back here.
    // Only the first call after a start gets past this line.
    if (!std::exchange(_is_testing, false))
        return;
    service<VoiceChatManager>().stop_mic_test();
    _test->set_on(false);
    _level->set_ratio(0, false);
    _refresh_status();
}

void VoiceSettingsSection::_show_level(double level)
{
    constexpr double HEARD = 0.25;
    // The level is also reported while a channel is open, when this bar must stay still.
    if (!service<VoiceChatManager>().is_mic_test_active())
        return;
    _level->set_ratio(level, false);
    // The exchange only runs for a level above the threshold: 0.2 leaves the flag alone, the first
    // 0.3 sets it and changes the text, and later ones only move the bar.
    if (level > HEARD && !std::exchange(_has_heard, true))
        _status->set_text("Le micro t'entend.");
}

void VoiceSettingsSection::_on_error(const std::string& code)
{
    auto& voices = service<VoiceChatManager>();
    // Other errors are left to the other listeners, and this one only matters here during a test.
    if (code != "mic_no_signal" || !voices.is_mic_test_active())
        return;
    _status->set_text(tr("Aucun son capté — micro absent ou bloqué (%s).", voices.settings_hint()));
    // Shown even if the permission is granted, since the device may still block the microphone.
    // _refresh_status() decides about the row again when the test ends.
    _device_settings->show();
}
