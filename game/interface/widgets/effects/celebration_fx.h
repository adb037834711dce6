#pragma once
#include "engine/base/random.h"
#include "engine/ui/control.h"

/// Throws confetti, lets it rain, makes sparkles twinkle: up to 300 pieces, drawn at once. Points are in the
/// interface's coordinates, directions in degrees, clockwise from the right. Every emission tells how many pieces it
/// made: none while the layer is hidden or the player wants no animations.
class CelebrationFx : public Control {
public:
    static constexpr int CAPACITY = 300;

    std::vector<Color> palette{{1, 0.82f, 0.2f}, {0.95f, 0.3f, 0.35f}, {0.3f, 0.6f, 0.95f}, {0.35f, 0.8f, 0.45f}};
    Color star_color{1, 0.86f, 0.38f};

    /// Of pairs, each piece draws something between the two.
    struct Confetti {
        Vec2 speed{320, 760};
        Vec2 life{1.7f, 2.7f};
        float drag = 3;
        float gravity = 520;
        float stagger = 0.06f; ///< each waits up to that long before it appears
        float size = 1;
        float radius = 10; ///< of the disc that they come from
        float stars = 0.08f; ///< the share of stars among them
    };

    CelebrationFx();
    /// A burst into a cone of that width.
    int confetti(Vec2 at, int count, float angle_deg, float spread_deg)
    {
        return confetti(at, count, angle_deg, spread_deg, {});
    }
    int confetti(Vec2 at, int count, float angle_deg, float spread_deg, const Confetti& opts);
    /// From a line above, over that many seconds.
    int shower(float x_from, float x_to, float y, int count, double seconds, float size_k = 1);
    /// Sparkles in an ellipse with those half axes.
    int glints(Vec2 at, int count, Vec2 extents, float stagger = 0.35f, float size_k = 1);
    void clear();
    /// Those that still wait to appear included.
    int live_count() const { return int(_pieces.size()); }
    bool is_active() const { return !_pieces.empty(); }

protected:
    void process(double seconds) override;
    void draw(Canvas& canvas) override;
    void leave() override { clear(); }

private:
    enum Shape { STRIP, SQUARE, DOT, RIBBON, STAR, GLINT };
    struct Piece {
        Shape shape;
        Color color;
        Vec2 position, velocity;
        float life;
        float age = 0; ///< below 0 while it waits
        float drag = 0, gravity = 0;
        float rotation = 0, spin = 0; ///< on the screen
        float flip = 0, flip_speed = 0; ///< about its own axis
        Vec2 half{0};
        float sway = 0, seed = 0;
    };
    struct Mesh;

    bool _may_emit() const;
    float _between(float from, float to) { return std::lerp(from, to, float(_random.unit())); }
    Shape _paper();
    Color _paper_color();
    /// Nothing when the layer is full.
    Piece* _spawn(Piece piece, float size_k);
    static void _step(Piece& piece, float seconds);
    static void _add(Mesh& mesh, const Piece& piece);

    std::vector<Piece> _pieces;
    Random _random = Random::from_entropy();
};
