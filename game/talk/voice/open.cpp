/*
 * Starts the voice chat and makes it known to the tree. The short open_voice() builds a WebRTC
 * transport with the device's microphone and hands it to the other overload, which starts the
 * manager, then registers the interfaces, the push-to-talk key and the settings section. Without
 * sound output, the transport gets connections that do nothing.
 */
#include "game/talk/voice/open.h"
#include "engine/scene/tree.h"
#include "engine/sound/device_microphone.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/talk/voice/seen/voice_chip_indicator.h"
#include "game/talk/voice/seen/voice_mic_button.h"
#include "game/talk/voice/seen/voice_mute_button.h"
#include "game/talk/voice/seen/voice_open_sign.h"
#include "game/talk/voice/seen/voice_settings_section.h"
#include "game/talk/voice/voice_chat_manager.h"
#include "game/talk/voice_links/direct_connection.h"
#include "game/talk/voice_transport/voice_transport_webrtc.h"

namespace {

class Controls final : public Node, public VoiceControls {
    std::unique_ptr<VoiceBadge> make_badge() override { return std::make_unique<VoiceChipIndicator>(); }
    std::unique_ptr<MicrophoneButton> make_microphone(bool require_channel) override
    {
        return std::make_unique<VoiceMicButton>(require_channel);
    }
    std::unique_ptr<Button> make_mute_button(const std::string& user_id) override
    {
        // The roster is read at the time of the call. A user who isn't in it gets no button, so
        // callers have to expect null.
        const auto others = service<VoiceChatManager>().get_roster();
        const bool is_heard = std::ranges::find(others, user_id, &VoiceParticipant::user_id) != others.end();
        return is_heard ? std::make_unique<VoiceMuteButton>(user_id) : nullptr;
    }
};

/// Used if there is no sound output, as for pictures of the game. Connects to nobody.
class NoConnections final : public PeerConnections {
    struct Nowhere final : PeerConnection {
        void make_offer() override { }
        bool set_remote_description(const std::string&, const std::string&) override { return true; }
        void add_candidate(const Candidate&) override { }
        // Reports that nothing was sent, while a remote description is accepted as if it had
        // worked.
        bool send(Channel, std::string) override { return false; }
    };
    std::unique_ptr<PeerConnection> make(const Json&) override { return std::make_unique<Nowhere>(); }
};

}

static std::unique_ptr<PeerConnections> _connections()
{
    // A missing mixer and a mixer without output are treated alike.
    const auto* mixer = find_service<Mixer>();
    if (mixer && mixer->has_output())
        return std::make_unique<DirectConnections>();
    return std::make_unique<NoConnections>();
}

void open_voice(Tree& tree)
{
    open_voice(tree, std::make_unique<VoiceTransportWebRTC>(_connections(), std::make_shared<DeviceMicrophone>()));
}

void open_voice(Tree& tree, std::unique_ptr<VoiceTransport> transport)
{
    // The manager comes first because the next two lines register this same object under its
    // interfaces, and the widgets look it up as a service.
    auto& voices = tree.start_service<VoiceChatManager>(std::move(transport));
    tree.provide_service<VoiceMutes>(voices);
    tree.provide_service<VoiceNotices>(voices);
    tree.provide_service<VoiceControls>(tree.start_service<Controls>());
    tree.input().bind(VoiceChatManager::PTT_ACTION, Key::V);
    // Adds a function that makes the section, not the section itself. A second call of
    // open_voice() would add a second one.
    service<SettingsOffers>().sections.push_back([] { return std::make_unique<VoiceSettingsSection>(); });
    tree.start_service<VoiceOpenSign>();
}
