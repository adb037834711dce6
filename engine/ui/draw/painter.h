#pragma once
#include "engine/base/geometry.h"
#include <cstddef>
#include <memory>

class Drawing;
class PaintBatch;
struct ClipArea;

/// Puts drawings on what `gpu::draw_to` has chosen: all of them in few draw calls, each anywhere, at any angle.
///
///     painter.begin(pixels_per_unit);
///     painter.paint(drawing, control.to_interface(), tint);
///     painter.push_clip(control.to_interface(), {{}, control.size()});
///     …its children…
///     painter.pop_clip();
///     painter.end();
///
/// Without a graphics card all of this does nothing.
class Painter {
public:
    Painter();
    ~Painter();

    /// One unit of what is painted is this many pixels large.
    void begin(float pixels_per_unit = 1);
    /// `tint` multiplies all colours, also above 1; its `a` is the opacity.
    void paint(const Drawing& drawing, const Transform2D& place, Color tint = {});
    /// Until `pop_clip`, nothing shows outside of `rect` as it stands at `place`.
    void push_clip(const Transform2D& place, const Rect& rect);
    void pop_clip();
    void end();

    /// True when nothing within `bounds` at `place` can be seen: out of the picture or clipped away.
    bool is_out_of_sight(const Transform2D& place, const Rect& bounds) const;

    /// What the last frame took.
    struct Counts {
        int drawings = 0; ///< that were in sight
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
