/*
 * Shows a small sign while the player is on air and no microphone button can be seen. Signals from
 * VoiceChatManager ask for a deferred _refresh(), which places the sign and checks the buttons in
 * the VoiceMicButton group. The sign ignores the pointer.
 */
#include "game/talk/voice/seen/voice_open_sign.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/talk/voice/seen/voice_mic_button.h"
#include "game/talk/voice/voice_chat_manager.h"

namespace {

/// Uses words, because the other players' name plates, which are below, have similar icons.
class OpenMicrophone final : public PanelBox {
public:
    OpenMicrophone()
    {
        StyleBox pill = StyleBox::flat(Color{0.1f, 0.55f, 0.28f}, 999);
        pill.margin = Sides::both(10, 2);
        override_theme("panel", pill);
        auto& text = add<IconLabel>("mic", "Ton micro est ouvert", "Caption");
        text.set_icon_side(14);
        text.set_color({1, 1, 1});
    }
};

}

VoiceOpenSign::VoiceOpenSign() : Layer(NavStack::LAYER + 1), _sign(add<OpenMicrophone>())
{
    _sign.set_pointer_mode(PointerMode::IGNORE);
    _sign.set_grow(Grow::BOTH, Grow::END);
    hide();
}

void VoiceOpenSign::ready()
{
    auto& voices = service<VoiceChatManager>();
    // Nothing here listens for a dialog that opens or a button that moves. The frequent level
    // signal makes up for that, and both signals share one deferred call under the same key.
    const auto look = [this] { tree().defer_once(*this, "look", [this] { _refresh(); }); };
    voices.mic_state_changed.connect(this, look);
    voices.input_level_changed.connect(this, look); // many times a second while the microphone is open
}

// A button counts only if its center is on the screen and the frontmost control at that point lies
// inside the button. A dialog above it makes `front` a control of the dialog, so the result is
// false.
static bool _is_in_sight(const Node* node)
{
    const auto* button = dynamic_cast<const VoiceMicButton*>(node);
    if (!button || !button->is_shown())
        return false;
    const Interface& interface = button->interface();
    const Control* front = interface.control_at(button->center());
    return Rect{{}, interface.size()}.contains(button->center()) && front && button->is_ancestor_of(*front);
}

void VoiceOpenSign::_refresh()
{
    constexpr float GAP = 2;
    // The same value serves as upper and lower offset, so the sign gets its height from its
    // content: an inset of 40 gives 42 for both.
    const float top = Responsive::safe_insets().top + GAP;
    _sign.place(anchors::TOP, {0, top, 0, top});
    set_visible(service<VoiceChatManager>().is_on_air()
        && std::ranges::none_of(tree().group(VoiceMicButton::GROUP), _is_in_sight));
}
