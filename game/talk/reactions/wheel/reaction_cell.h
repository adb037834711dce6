#pragma once
#include "engine/ui/widgets/button.h"
#include "game/talk/reactions/reaction.h"

class GlyphBox;

/// The colours and shapes that distinguish the kinds of reactions: stickers are round, throws have corners, moves look
/// like leaves, and messages are rounded squares.
struct ReactionLook {
    static Color color_of(Reaction::Kind kind);
    static StyleBox box_of(Reaction::Kind kind, float side);
};

/// A button for a reaction, with its picture and, for a phrase, the text.
class ReactionCell : public Button {
public:
    static constexpr float FADED = 0.45f;

    /// If `is_usable` is false, the cell is faded. It can still be pressed, to learn why.
    ReactionCell(const Reaction& reaction, float side, bool is_usable);
    /// NEAR: the finger is on the cell. CHANGING: the player is about to replace it.
    enum Mark { NONE, NEAR, CHANGING };
    void set_marked(Mark mark);

private:
    const Reaction::Kind _kind;
    const float _side;
};
