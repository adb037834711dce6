#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/button.h"

/// Shows the player's current tier as a large hexagon, with a chain of the next ones behind it. The chain moves on when
/// the player reaches the next tier. Pressing it opens the pass.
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
        float alpha;

        float width() const;
        float left() const { return center.x - width() / 2; }
        float right() const { return center.x + width() / 2; }
    };
    /// Returns the hexagons that a badge of that size shows, the main one first. While the chain moves on to a new
    /// tier, `scroll` falls from 1 (one hexagon to the right of its final place) to 0.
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
    float _progress = 0; ///< towards the next tier
    float _scroll = 0;
};
