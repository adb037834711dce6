#pragma once
#include "engine/ui/draw/drawing.h"
#include "engine/ui/draw/glyph_atlas.h"
#include "engine/ui/draw/paint_batch.h"

/// The directions of a rectangle's x and y axes in the target, and their scale.
struct Axes {
    Axes(Vec2 x, Vec2 y);
    std::array<std::int16_t, 4> packed() const;
    /// How far a rectangle extends from its centre to the right and down.
    Vec2 reach(Vec2 half) const { return glm::abs(x) * half.x + glm::abs(y) * half.y; }
    /// The factor by which x is longer than the mean of both axes, and y shorter.
    float stretch() const { return std::sqrt(scale.x / scale.y); }

    Vec2 x{1, 0}, y{0, 1}; ///< unit vectors
    Vec2 scale; ///< how many pixels one unit along x and along y takes
    /// True if the axes lie along the target's rows and columns, also after a quarter turn. They are then exact, so
    /// that the rectangle can be aligned to pixels.
    bool is_upright = false;
};

/// Converts the steps of a drawing to instances and vertices for the GPU.
class DrawingPainter {
public:
    DrawingPainter(const Drawing& drawing, PaintBatch& batch, const ClipArea& clip, float pixels_per_unit)
        : _drawing(drawing),
          _batch(batch),
          _pixels_per_unit(pixels_per_unit),
          _states{{{}, clip, 0}}
    {
    }
    void paint(const Transform2D& to_pixels, Color tint);

    /// How the glyphs of a text are drawn.
    struct Writing {
        GlyphLook look;
        float scale; ///< from the atlas to the target
        float shifts; ///< the number of positions within a pixel; 0: glyphs may stand anywhere
        Axes axes;
        Vec2 pen; ///< the text's origin, in pixels
    };

private:
    struct State {
        Transform2D place; ///< from units to pixels
        ClipArea clip;
        float shine;
    };

    void _paint(const Drawing::Step& step);
    void _paint(const Drawing::Quad& quad);
    void _paint(const Drawing::Text& text);
    void _paint(const Drawing::Mesh& mesh);
    void _paint(const Drawing::Shaded& shaded);

    Writing _writing(const Drawing::Text& text) const;
    bool _find_slots(const Drawing::Text& text, const Writing& writing) const;
    /// Paints the glyphs from `first` up to `end`, without `end` itself.
    void _paint_glyphs(const Drawing::Text& text, const Writing& writing, std::span<const std::uint32_t> slots,
        std::size_t first, std::size_t end, Color color);
    void _paint_letters(const Drawing::Text& text, const Writing& writing);
    void _paint_stand_in(const Drawing::Text& text, Vec2 position);
    float _shift(const Drawing::Text& text, const Writing& writing, Vec2 position) const;
    Vec2 _pen_at(const Drawing::Text& text, const Writing& writing, Vec2 position) const;
    const std::shared_ptr<Texture>& _texture(int number) const;

    const Drawing& _drawing;
    PaintBatch& _batch;
    const float _pixels_per_unit;
    std::vector<State> _states;
    Color _tint;
};
