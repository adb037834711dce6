#pragma once
#include "engine/ui/widgets/button.h"
#include "game/talk/reactions/reaction.h"

class GlyphBox;

/// How the kinds of reactions are told apart, by colour and by shape: stickers are round, what is thrown has corners,
/// moves are leaves, messages are soft squares.
struct ReactionLook {
    static Color color_of(Reaction::Kind kind);
    static StyleBox box_of(Reaction::Kind kind, float side);
};

/// A reaction to choose: its picture, and what it says if it says something.
class ReactionCell : public Button {
public:
    static constexpr float FADED = 0.45f;

    /// `is_usable`: else it is faded, and tells why when it is pressed.
    ReactionCell(const Reaction& reaction, float side, bool is_usable);
    /// NEAR: the finger is on it. CHANGING: another one will take its place.
    enum Mark { NONE, NEAR, CHANGING };
    void set_marked(Mark mark);

private:
    const Reaction::Kind _kind;
    const float _side;
};
