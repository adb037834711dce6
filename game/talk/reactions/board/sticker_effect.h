#pragma once
#include "engine/world/sprite3d.h"

/// A sticker over a yard. It pops up, rises towards the middle of the board, floats there for a moment and disappears.
class StickerEffect : public Node3D {
public:
    static constexpr float TARGET_HEIGHT = 0.5f, RISE_HEIGHT = 0.2f; ///< in world units

    explicit StickerEffect(std::shared_ptr<Texture> picture);
    /// `drift` is how far it moves to the side while it rises, in its parent's coordinates.
    void play(Vec3 drift);
    /// Removes the sticker quickly, to make room for another one.
    void dismiss();

private:
    Task<> _play(Vec3 target);
    Task<> _shrink(double length);

    Sprite3D& _picture = add<Sprite3D>();
    Tween _pop, _rise, _floating;
    Task<> _playing;
    bool _is_dismissed = false;
};
