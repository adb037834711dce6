#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/talk/reactions/reaction.h"

/// A bubble that is shown for a moment and doesn't block the pointer.
class ReactionBubble : public PanelBox {
public:
    /// Shows a player's phrase or emoji above their name plate, or below it if there is no room. Replaces their
    /// previous one.
    static void say(Control& layer, const Reaction& reaction, int seat, const Rect& plate);
    /// Shows why something couldn't be sent, to the right of its button.
    static ReactionBubble& explain(Control& layer, const std::string& text, const Rect& button);

    explicit ReactionBubble(Color edge);

private:
    void _place_at(Vec2 corner, Vec2 screen);
    Task<> _fade_out(double shown_seconds, double fade_seconds);
};
