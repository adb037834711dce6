#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/button.h"

/// The tier that the player has reached as a large hexagon, those to come in a chain behind it. The chain rolls on when
/// he reaches the next; a press leads to the pass.
class HexTierBadge : public Button {
public:
    static constexpr double UNROLL_TIME = 0.55;

    HexTierBadge();

    struct Hexagon {
        enum Role { MAIN, NEXT, PAST };
        Vec2 center;
        float height;
        int tier;
        Role role;
        float opacity;

        float width() const;
        float left() const { return center.x - width() / 2; }
        float right() const { return center.x + width() / 2; }
    };
    /// Those that a badge of that size shows, the main one first; `scroll` counts hexagons that the chain is behind.
    static std::vector<Hexagon> chain(Vec2 size, int tier, int last_tier, float scroll = 0);

protected:
    void draw(Canvas& canvas) override;
    void language_change() override { queue_redraw(); }

private:
    void ready() override;
    void _refresh(bool animate);
    void _draw_rod(Canvas& canvas, const std::vector<Hexagon>& chain) const;

    Tween _rolling;
    int _tier = 0, _last_tier = 0;
    float _progress = 0; ///< towards the next one
    float _scroll = 0;
};
