/*
 * Wraps an icon button and condenses the manager's microphone state, input mode and speech
 * detection into one word. refresh() stores this word in _shown and derives the icon, tint and
 * tooltip from it; the ring and _follow_level() go by the stored word. Taps and holds are both
 * connected, and the input mode decides which of them acts. They just ask the manager for a
 * change, and its signals bring the result back to refresh().
 */
#include "game/talk/voice/seen/voice_mic_button.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/layer.h"
#include "game/connections/online/matches/match_link.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/ludo/match/game_events.h"
#include "game/talk/voice/voice_chat_manager.h"
#include <numbers>

namespace {

struct Face {
    std::string_view state;
    const char* icon;
    Color tint;
    const char* tooltip;
};

}

static const Face& _face(std::string_view state)
{
    static const Face FACES[] = {
        {"off", "mic_off", {1, 1, 1}, "Micro coupé — touche pour parler aux autres joueurs"},
        {"enabling", "mic", {1, 1, 1, 0.45f}, "Ouverture du micro…"},
        {"on", "mic", {0.45f, 1, 0.55f}, "Micro ouvert — tu es entendu quand tu parles (touche pour couper)"},
        {"ptt", "mic", {1, 1, 1}, "Maintiens pour parler (ou touche V)"},
        {"talking", "mic", {0.55f, 1, 0.6f}, "Tu parles — les autres t'entendent"},
        {"error", "mic_off", {1, 0.45f, 0.4f}, "Micro indisponible — touche pour en savoir plus"},
    };
    // There is no fallback row, so the state must be one of these six. _state() returns nothing
    // else, but "hidden" from get_visual_state() must not be passed here.
    return *std::ranges::find(FACES, state, &Face::state);
}

VoiceMicButton::VoiceMicButton(bool require_channel)
    : _require_channel(require_channel),
      _button(add<IconButton>("mic_off"))
{
    _button.place(anchors::FULL);
    _button.set_focus_mode(FocusMode::NONE);
    join_group(GROUP);
    hide();
}

void VoiceMicButton::ready()
{
    auto& voices = service<VoiceChatManager>();
    voices.channel_state_changed.connect(this, &VoiceMicButton::refresh);
    voices.mic_state_changed.connect(this, &VoiceMicButton::refresh);
    voices.speaking_changed.connect(this, &VoiceMicButton::refresh);
    voices.input_level_changed.connect(this, &VoiceMicButton::_follow_level);
    service<GameEvents>().net_connection_lost.connect(this, &VoiceMicButton::refresh);
    service<MatchLink>().match_left.connect(this, &VoiceMicButton::refresh);
    _button.pressed.connect(this, &VoiceMicButton::_press);
    _button.held.connect(this, [this] { _hold(true); });
    _button.released.connect(this, [this] { _hold(false); });
    refresh();
}

/// The button may disappear while it is held, for example when the match starts.
void VoiceMicButton::leave()
{
    // The manager outlives the button and has to learn that the hold is over. Without
    // push-to-talk, _hold() does nothing.
    if (_button.is_held())
        _hold(false);
}

std::string_view VoiceMicButton::_state() const
{
    const auto& voices = service<VoiceChatManager>();
    const bool is_held_to_talk = voices.get_input_mode() == VoiceChatManager::PUSH_TO_TALK;
    switch (voices.get_mic_state()) {
    case VoiceChatManager::UNAVAILABLE:
    case VoiceChatManager::ERROR:
        return "error";
    case VoiceChatManager::ENABLING:
        return "enabling";
    case VoiceChatManager::ACTIVE:
        // Speech is tested before the input mode, so an open microphone shows "talking" in both
        // modes and falls back to "ptt" or "on" in silence.
        if (const auto self = voices.get_local_participant(); self && self->speaking)
            return "talking";
        return is_held_to_talk ? "ptt" : "on";
    default:
        // With push-to-talk, a microphone that isn't open yet still shows "ptt", since holding the
        // button is what opens the way to talk.
        return is_held_to_talk ? "ptt" : "off";
    }
}

std::string_view VoiceMicButton::get_visual_state() const
{
    // Works out the state afresh instead of using _shown, which is as old as the last refresh().
    return is_shown() ? _state() : "hidden";
}

bool VoiceMicButton::is_in_use() const
{
    const std::string_view state = get_visual_state();
    // "ptt" alone isn't use: with push-to-talk, the button counts once it is held or speech is
    // detected.
    return _button.is_held() || state == "on" || state == "talking" || state == "enabling";
}

void VoiceMicButton::refresh()
{
    const auto& voices = service<VoiceChatManager>();
    // With _require_channel, an inactive channel hides the button even if voice chat is available;
    // otherwise availability is enough.
    set_visible(voices.is_available() && (!_require_channel || voices.is_channel_active()));
    const Face& face = _face(_shown = _state());
    _button.set_icon(IconCatalog::get_icon(face.icon));
    _button.override_theme("icon", face.tint);
    _button.set_disabled(_shown == "enabling" && !_button.is_held()); // disabling a held button would release it
    _button.set_tooltip(face.tooltip);
    queue_redraw();
}

/// Ignores changes that nobody would see, since each one needs a new frame. Even a quiet room isn't completely silent.
void VoiceMicButton::_follow_level(double level)
{
    constexpr double LEAST = 0.05;
    // Compares with the level last drawn, not the one last reported, so that slow changes add up.
    // After 0.30, a level of 0.34 is ignored, but 0.36 is drawn. While "talking" the ring is full,
    // so the level doesn't matter.
    if (_shown != "on" || std::abs(level - _level) < LEAST)
        return;
    _level = float(std::clamp(level, 0.0, 1.0));
    queue_redraw();
}

void VoiceMicButton::draw_over(Canvas& canvas)
{
    if (_shown != "on" && _shown != "talking")
        return;
    constexpr Color RING{0.36f, 0.86f, 0.45f};
    constexpr float TOP = -std::numbers::pi_v<float> / 2, AROUND = 2 * std::numbers::pi_v<float>;
    const float radius = std::min(size().x, size().y) / 2 - 2;
    // The arc starts at the top and covers this share of the circle: a level of 0.25 gives a
    // quarter turn, and speech closes the ring.
    const float amount = _shown == "talking" ? 1 : _level;
    canvas.ring(size() * 0.5f, radius, 2, RING.with_alpha(0.25f));
    if (amount > 0.02f)
        canvas.arc(size() * 0.5f, radius, TOP, TOP + amount * AROUND, 3, RING);
}

/// Offers to open the system's settings. The dialog outlives the button that has opened it.
static Task<> _offer_settings(VoiceChatManager* voices)
{
    constexpr int LAYER = 90;
    // The layer hangs from the root and the coroutine holds the manager, not the button, so
    // nothing used after the wait belongs to the button.
    auto& layer = voices->tree().root().add<Layer>(LAYER);
    const auto answer = co_await layer.add<ConfirmModal>().ask("Micro bloqué",
        tr("Pour parler aux autres joueurs, autorise le micro pour Tamo Ludo (%s). Tu peux continuer à les écouter "
           "sans.",
            voices->settings_hint()),
        "Ouvrir les réglages");
    if (answer == ConfirmModal::CONFIRMED)
        voices->open_device_settings();
    // Reached after each answer, so the layer goes away whether or not the settings were opened.
    layer.queue_free();
}

// Actions of the player ---------------------------------------------------------------------------------------------

bool VoiceMicButton::_is_blocked() const
{
    // A refusal that isn't permanent doesn't count as blocked; the tap or hold then goes to the
    // manager as usual.
    return service<VoiceChatManager>().get_permission_state() == VoicePermission::DENIED_PERMANENTLY;
}

void VoiceMicButton::_press()
{
    auto& voices = service<VoiceChatManager>();
    if (voices.get_input_mode() == VoiceChatManager::PUSH_TO_TALK)
        return;
    // A permanent refusal leads to the dialog only while the microphone is unavailable; in other
    // states the tap toggles as usual.
    if (voices.get_mic_state() == VoiceChatManager::UNAVAILABLE && _is_blocked())
        _offer_settings(&voices);
    else
        voices.toggle_mic();
}

void VoiceMicButton::_hold(bool is_held)
{
    auto& voices = service<VoiceChatManager>();
    if (voices.get_input_mode() != VoiceChatManager::PUSH_TO_TALK)
        return;
    // Only the start of a hold is diverted to the dialog. The release goes to the manager even
    // when blocked, so a refusal during a hold can't leave push-to-talk pressed.
    if (is_held && _is_blocked())
        _offer_settings(&voices);
    else
        voices.set_push_to_talk_pressed(is_held);
}
