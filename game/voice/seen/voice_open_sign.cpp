/*
 * Shows a green microphone disc at the top of the screen while the player is on air and no
 * microphone button is in sight. Signals of the voice manager lead to _refresh, which places the
 * sign anew and decides whether it is visible.
 */
#include "game/voice/seen/voice_open_sign.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "game/display/responsive.h"
#include "game/navigation/nav_stack.h"
#include "game/theme/icons/icon_catalog.h"
#include "game/voice/seen/voice_mic_button.h"
#include "game/voice/voice_chat_manager.h"

namespace {

class OpenMicrophone final : public Control {
    void draw(Canvas& canvas) override
    {
        constexpr Color GREEN{0.13f, 0.77f, 0.37f};
        constexpr Vec2 MARGIN{4};
        canvas.disc(size() * 0.5f, size().x / 2, GREEN);
        // Without the glyph the bare green disc remains.
        if (const Icon icon = IconCatalog::glyph_texture("mic"))
            icon.draw(canvas, {MARGIN, size() - 2.f * MARGIN}, {1, 1, 1});
    }
};

}

VoiceOpenSign::VoiceOpenSign() : Layer(NavStack::LAYER + 1), _sign(add<OpenMicrophone>())
{
    _sign.set_pointer_mode(PointerMode::IGNORE);
    hide();
}

void VoiceOpenSign::ready()
{
    auto& voices = service<VoiceChatManager>();
    // Put off and gathered under one name, so that a burst of level changes costs a single
    // refresh.
    const auto look = [this] { tree().defer_once(*this, "look", [this] { _refresh(); }); };
    voices.mic_state_changed.connect(this, look);
    voices.input_level_changed.connect(this, look); // many times a second while it is open
}

static bool _is_in_sight(const Node* node)
{
    const auto* button = dynamic_cast<const VoiceMicButton*>(node);
    if (!button || !button->is_shown())
        return false;
    // Being shown isn't enough: the button's centre must lie on the screen, and the control found
    // there must belong to the button. One scrolled away or covered by a dialog doesn't count.
    const Interface& interface = button->interface();
    const Control* front = interface.control_at(button->center());
    return Rect{{}, interface.size()}.contains(button->center()) && front && button->is_ancestor_of(*front);
}

void VoiceOpenSign::_refresh()
{
    constexpr float RADIUS = 11, GAP = 2;
    const float top = Responsive::safe_insets().top + GAP;
    // Offsets from the top middle: with a safe inset of 30, the disc reaches from 32 to 54 and is
    // 22 wide.
    _sign.place(anchors::TOP, {-RADIUS, top, RADIUS, top + 2 * RADIUS});
    set_visible(service<VoiceChatManager>().is_on_air()
        && std::ranges::none_of(tree().group(VoiceMicButton::GROUP), _is_in_sight));
}
