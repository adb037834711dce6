#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/talk/reactions/reaction.h"

/// Says something for a moment, and lets the pointer through.
class ReactionBubble : public PanelBox {
public:
    /// What a player says, above his plate or, where there is no room, below it; in the place of what he said before.
    static void say(Control& layer, const Reaction& reaction, int seat, const Rect& plate);
    /// Why something could not be sent, right of the button that would have.
    static ReactionBubble& explain(Control& layer, const std::string& text, const Rect& button);

    explicit ReactionBubble(Color edge);

private:
    void _stand(Vec2 corner, Vec2 screen);
    Task<> _leave(double length, double fade);
};
