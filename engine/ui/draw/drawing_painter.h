#pragma once
#include "engine/ui/draw/drawing.h"
#include "engine/ui/draw/glyph_atlas.h"
#include "engine/ui/draw/paint_batch.h"

/// The way a rectangle's x and y axes point. Those that lie along the picture's rows and columns, also after a quarter
/// turn, do so exactly, and what they carry can fit its pixels.
struct Axes {
    Axes(Vec2 x, Vec2 y);
    std::array<std::int16_t, 4> packed() const;
    /// How far a rectangle reaches to the right and down.
    Vec2 reach(Vec2 half) const { return glm::abs(x) * half.x + glm::abs(y) * half.y; }
    /// How much longer than the mean of both x is, and shorter y.
    float stretch() const { return std::sqrt(scale.x / scale.y); }

    Vec2 x{1, 0}, y{0, 1}; ///< one pixel long
    Vec2 scale;
    bool is_square = false;
};

/// Turns the steps of one drawing into rows and corners for the card.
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

    /// How the glyphs of a text are seen.
    struct Writing {
        GlyphLook look;
        float scale; ///< from the atlas to the picture
        float shifts; ///< how many places within a pixel are told apart; 0: glyphs stand anywhere
        Axes axes;
        Vec2 pen; ///< where the text's corner stands, in pixels
    };

private:
    struct State {
        Transform2D place; ///< to pixels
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
    /// Of the text's glyphs those from `first` up to `end`.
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
