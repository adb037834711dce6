#pragma once
#include "game/talk/reactions/wheel/reaction_bubble.h"
#include "game/talk/reactions/wheel/reaction_suggestion_pill.h"
#include "game/talk/reactions/wheel/reaction_wheel.h"
#include "game/talk/reactions/wheel/sticker_tray.h"
#include "game/talk/reactions/wheel/throw_aim.h"

/// The controls for reactions in a match: the button on the rail, which opens the wheel; bubbles over the name plates;
/// and hints why something couldn't be sent.
///
/// A tap on the button opens the wheel, and a second one right after it sends the last reaction again. If the button is
/// held down, the player can slide to a reaction.
class MatchReactions : public Control {
public:
    static constexpr double HOLD_SEC = 0.22;
    static constexpr std::int64_t DOUBLE_TAP_MS = 320;

    explicit MatchReactions(PlayerHUD& hud);

private:
    void ready() override;
    void resize() override;
    void _refresh();

    // The button
    Rect _place_of_button() const;
    void _handle_pointer(const InputEvent& event);
    Task<> _open_when_held(std::int64_t pressed_at);
    void _tap();

    // Sending
    void _choose(const std::string& key);
    bool _send(const std::string& key, int target = -1);
    std::string _why_not(const Reaction& reaction, int target) const;
    void _begin_aim(const std::string& key);
    void _show_hint(const std::string& text);
    void _explain_rejection(const std::string& reason);

    Task<> _suggest(std::string key);

    PlayerHUD& _hud;
    IconButton& _button; ///< on the rail
    Control& _ring; ///< around the button, during the cooldown
    ThrowAim& _throw_aim = add<ThrowAim>(_hud);
    ReactionWheel& _wheel = add<ReactionWheel>();
    StickerTray& _tray = add<StickerTray>();
    ReactionSuggestionPill& _suggestion_pill = add<ReactionSuggestionPill>();
    Weak<ReactionBubble> _hint;

    std::int64_t _pressed_at_ms = -1; ///< -1: the button isn't held
    std::int64_t _tapped_at_ms = -100'000; ///< long ago: the next tap isn't a second one
    bool _swallows_next_press = false; ///< the press only ends a slide back to the button
};
