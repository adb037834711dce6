#pragma once
#include "engine/base/geometry.h"
#include <cstddef>
#include <memory>

class Drawing;
class PaintBatch;
struct ClipArea;

/// Paints drawings onto the target of `gpu::draw_to`, at any position and angle and with few draw calls.
///
///     painter.begin(pixels_per_unit);
///     painter.paint(drawing, control.to_interface(), tint);
///     painter.push_clip(control.to_interface(), {{}, control.size()});
///     …its children…
///     painter.pop_clip();
///     painter.end();
///
/// Does nothing if there is no GPU.
class Painter {
public:
    Painter();
    ~Painter();

    /// `pixels_per_unit` is the size of one unit of the drawings.
    void begin(float pixels_per_unit = 1);
    /// `tint` multiplies all colours and may be above 1; its `a` is the opacity.
    void paint(const Drawing& drawing, const Transform2D& place, Color tint = {});
    /// Hides everything outside `rect`, transformed by `place`, until `pop_clip`.
    void push_clip(const Transform2D& place, const Rect& rect);
    void pop_clip();
    void end();

    /// True if nothing within `bounds`, transformed by `place`, is visible: outside the target or clipped.
    bool is_out_of_sight(const Transform2D& place, const Rect& bounds) const;

    /// Figures of the last frame.
    struct Counts {
        int drawings = 0; ///< only visible ones
        int draw_calls = 0;
        std::size_t uploaded_bytes = 0;
    };
    const Counts& counts() const { return _counts; }

private:
    std::unique_ptr<PaintBatch> _batch;
    std::vector<ClipArea> _clips;
    float _pixels_per_unit = 1;
    bool _is_on = false;
    Counts _counts;
};
