#pragma once
#include "engine/ui/control.h"

class Texture;

/// The four corners of a surface on the screen, in order.
using Quad = std::array<Vec2, 4>;

/// Dims the match except for the places that matter.
class Veil : public Control {
public:
    struct Ellipse {
        Vec2 center{0}, radii{0};
        bool operator==(const Ellipse&) const = default;
    };

    Veil();
    /// Sets the areas that aren't dimmed. `panels` have rounded corners.
    void light(std::vector<Quad> quads, std::vector<Ellipse> ellipses, std::vector<Rect> panels);

protected:
    void resize() override;
    void draw(Canvas& canvas) override;

private:
    void _cut();
    /// Clears pixels within `around`. `depth` returns how far inside the area's edge a point is.
    void _clear(const Rect& around, auto depth);

    std::vector<Quad> _quads;
    std::vector<Ellipse> _ellipses;
    std::vector<Rect> _panels;
    std::vector<std::uint8_t> _darkness; ///< of each pixel of the mask, which is coarser than the screen
    int _columns = 0, _rows = 0; ///< size of the mask
    std::shared_ptr<Texture> _mask;
};
