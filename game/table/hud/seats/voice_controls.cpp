/*
 * Adds voice controls to the HUD if a `VoiceControls` service is registered, and otherwise returns
 * null, which callers have to expect. The parent takes ownership of each new control; the returned
 * pointer only refers to it.
 */
#include "game/table/hud/seats/voice_controls.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"

std::unique_ptr<Button> VoiceControls::make_mute_button(const std::string&)
{
    // The default for implementations that offer no mute button.
    return nullptr;
}

VoiceBadge* VoiceControls::add_badge(Control& chip)
{
    auto* voice = find_service<VoiceControls>();
    if (!voice)
        return nullptr;
    auto badge = voice->make_badge();
    badge->set_name("VoiceChipIndicator");
    badge->set_floating(true);
    badge->place(anchors::FULL);
    // The badge covers the whole chip, so it must let the pointer through to it.
    badge->set_pointer_mode(PointerMode::IGNORE);
    return &static_cast<VoiceBadge&>(chip.add_child(std::move(badge)));
}

MicrophoneButton* VoiceControls::add_microphone(Node& parent, int index, bool require_channel)
{
    auto* voice = find_service<VoiceControls>();
    if (!voice)
        return nullptr;
    auto button = voice->make_microphone(require_channel);
    button->set_name("VoiceMicButton");
    return &static_cast<MicrophoneButton&>(parent.add_child(std::move(button), index));
}
