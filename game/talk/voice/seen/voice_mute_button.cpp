/*
 * Shows whether one player is muted and toggles it. A press only tells VoiceChatManager; the look
 * changes when its peer_muted_changed comes back, so a mute made elsewhere shows here as well.
 */
#include "game/talk/voice/seen/voice_mute_button.h"
#include "engine/scene/tree.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/talk/voice/voice_chat_manager.h"

VoiceMuteButton::VoiceMuteButton(std::string user_id) : Button("", "CtaSecondary"), _user_id(std::move(user_id))
{
    auto& voices = service<VoiceChatManager>();
    voices.peer_muted_changed.connect(this, &VoiceMuteButton::refresh);
    pressed.connect(this, [this, &voices] { voices.toggle_player_muted(_user_id); });
    refresh();
}

void VoiceMuteButton::refresh()
{
    const bool is_muted = service<VoiceChatManager>().is_muted(_user_id);
    IconCatalog::decorate_button(
        *this, is_muted ? "Réactiver sa voix" : "Couper sa voix", is_muted ? "volume_on" : "speaker_off", 24);
}
