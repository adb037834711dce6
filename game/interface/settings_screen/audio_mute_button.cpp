/*
 * Shows and switches the mute setting of one channel. A press only assigns the setting; its signal
 * then leads to _refresh, which sets state, icon, tint and tooltip from the stored value. Several
 * buttons for one channel therefore stay in step, as they do when a setting is changed elsewhere.
 */
#include "game/interface/settings_screen/audio_mute_button.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"

AudioMuteButton::AudioMuteButton(Channel channel) : _channel(channel)
{
    set_toggle(true);
    set_focus_mode(FocusMode::NONE);
}

void AudioMuteButton::ready()
{
    auto& settings = service<SettingsManager>();
    // Both signals are connected whatever the channel is, so set_channel needs no reconnecting.
    settings.music_muted_changed.connect(this, &AudioMuteButton::_refresh);
    settings.sfx_muted_changed.connect(this, &AudioMuteButton::_refresh);
    toggled.connect(this, [this](bool is_muted) {
        auto& settings = service<SettingsManager>();
        (_channel == MUSIC ? settings.music_muted : settings.sfx_muted) = is_muted;
    });
    _refresh();
}

void AudioMuteButton::set_channel(Channel channel)
{
    _channel = channel;
    // Outside the tree it only stores the channel, and ready() does the first refresh.
    if (is_in_tree())
        _refresh();
}

void AudioMuteButton::_refresh()
{
    const auto& settings = service<SettingsManager>();
    const bool is_muted = _channel == MUSIC ? settings.music_muted : settings.sfx_muted;
    set_on(is_muted);
    // A muted button has the same icon for both channels; the tooltip tells them apart.
    set_icon(IconCatalog::get_icon(is_muted ? "volume_off" : _channel == MUSIC ? "music" : "volume_on"));
    set_tint(is_muted ? TINT_MUTED : Color{1, 1, 1, 1});
    if (_channel == MUSIC)
        set_tooltip(is_muted ? "Réactiver la musique" : "Couper la musique");
    else
        set_tooltip(is_muted ? "Réactiver les effets sonores" : "Couper les effets sonores");
}

std::string AudioMuteButton::get_visual_state() const
{
    return fmt::format("{}:{}", _channel == MUSIC ? "music" : "sfx", is_on() ? "muted" : "on");
}
