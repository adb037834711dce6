/*
 * Prints the voice chat's debug snapshot in a panel that F8 shows and hides. While it is visible,
 * a repeating timer rewrites the text four times a second; hiding it stops the timer.
 */
#include "game/talk/voice/seen/voice_debug_overlay.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/talk/voice/voice_chat_manager.h"

static constexpr int OVERLAY_LAYER = 120;

VoiceDebugOverlay::VoiceDebugOverlay()
    : Layer(OVERLAY_LAYER),
      _text(add<PanelBox>("Surface0").add<Margin>(Sides::both(8, 8)).add<Label>("", "BodyS"))
{
    hide();
    // The initializer keeps just the label, so the panel around it is fetched as the first child.
    // The cast relies on that order.
    auto& panel = static_cast<Control&>(child(0));
    panel.place(anchors::TOP_LEFT, {12, 12, 12, 12});
    panel.set_opacity(0.9f);
    panel.set_pointer_mode(PointerMode::IGNORE);
    _text.set_translated(false);
    _text.override_theme("text_size", 12.f);
}

void VoiceDebugOverlay::ready()
{
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) {
        // Key repeats are skipped, or holding F8 would make the panel flicker.
        if (event.kind != InputEvent::Kind::KEY_DOWN || event.key != Key::F8 || event.is_repeat)
            return false;
        _toggle();
        return true;
    });
    _next_refresh.timeout.connect(this, &VoiceDebugOverlay::_refresh);
}

void VoiceDebugOverlay::_toggle()
{
    constexpr double OFTEN = 0.25;
    set_visible(!is_visible());
    if (!is_visible())
        return _next_refresh.stop();
    _next_refresh.start(OFTEN, true, Pace::REAL);
    // The first timeout comes a quarter of a second later, so the text is filled in right away.
    _refresh();
}

void VoiceDebugOverlay::_refresh()
{
    _text.set_text("VOICE DEBUG (F8)\n" + service<VoiceChatManager>().get_debug_snapshot().dump(2));
}
