#pragma once
#include "engine/ui/control.h"

class Texture;

/// A surface as it is seen: its four corners in order.
using Quad = std::array<Vec2, 4>;

/// Darkens the match but for what the player is to look at.
class Veil : public Control {
public:
    struct Ellipse {
        Vec2 center{0}, radii{0};
        bool operator==(const Ellipse&) const = default;
    };

    Veil();
    /// Leaves these clear. `panels` have round corners.
    void light(std::vector<Quad> quads, std::vector<Ellipse> ellipses, std::vector<Rect> panels);

protected:
    void resize() override;
    void draw(Canvas& canvas) override;

private:
    void _cut();
    /// Clears around `middle` where `depth` tells how far within its edge a point lies.
    void _clear(const Rect& around, auto depth);

    std::vector<Quad> _quads;
    std::vector<Ellipse> _ellipses;
    std::vector<Rect> _panels;
    std::vector<std::uint8_t> _darkness; ///< of each pixel
    int _columns = 0, _rows = 0;
    std::shared_ptr<Texture> _mask;
};
