/*
 * Keeps a frame's scale and its stack of clips, and passes each visible drawing through a
 * DrawingPainter into one shared PaintBatch. `begin` must come first, as it sets the clip at the
 * bottom of the stack; `end` draws what is still waiting and takes over the counts.
 */
#include "engine/ui/draw/painter.h"
#include "engine/gpu/device.h"
#include "engine/ui/draw/drawing_painter.h"

Painter::Painter() : _batch(std::make_unique<PaintBatch>()) { }

Painter::~Painter() = default;

static Transform2D _scaled(const Transform2D& place, float factor)
{
    return {place.right * factor, place.down * factor, place.origin * factor};
}

void Painter::begin(float pixels_per_unit)
{
    _pixels_per_unit = pixels_per_unit;
    _is_on = gpu::is_on();
    _counts = {};
    _clips.assign(1, ClipArea::all_of(gpu::target_size()));
    _batch->begin(gpu::target_size());
    _batch->set_clip(_clips.back());
}

bool Painter::is_out_of_sight(const Transform2D& place, const Rect& bounds) const
{
    // `_is_on` is tested first, because the stack of clips is empty before the first `begin`.
    return !_is_on || around(_scaled(place, _pixels_per_unit), bounds).intersection(_clips.back().bounds).is_empty();
}

void Painter::paint(const Drawing& drawing, const Transform2D& place, Color tint)
{
    if (drawing.is_empty() || tint.a <= 0 || is_out_of_sight(place, drawing.bounds()))
        return;
    _counts.drawings++;
    DrawingPainter(drawing, *_batch, _clips.back(), _pixels_per_unit).paint(_scaled(place, _pixels_per_unit), tint);
    _batch->set_clip(_clips.back());
}

void Painter::push_clip(const Transform2D& place, const Rect& rect)
{
    if (!_is_on)
        return;
    _clips.push_back(_clips.back().with(_scaled(place, _pixels_per_unit), rect));
    _batch->set_clip(_clips.back());
}

void Painter::pop_clip()
{
    // The clip of the whole target always stays, so that `back()` remains valid.
    if (_clips.size() <= 1)
        return;
    _clips.pop_back();
    _batch->set_clip(_clips.back());
}

void Painter::end()
{
    if (!_is_on)
        return;
    _batch->flush();
    _counts.draw_calls = _batch->draw_calls;
    _counts.uploaded_bytes = _batch->uploaded_bytes;
}
