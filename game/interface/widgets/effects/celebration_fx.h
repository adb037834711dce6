#pragma once
#include "engine/base/random.h"
#include "engine/ui/control.h"

/// Throws confetti, lets paper rain down and makes stars twinkle: up to 300 pieces, drawn in one call. Points are in
/// the interface's coordinates, angles in degrees, clockwise from the right. Each effect returns the number of pieces
/// that it has created: 0 while the layer is hidden or the player has turned animations off.
class CelebrationFx : public Control {
public:
    static constexpr int CAPACITY = 300;

    std::vector<Color> palette{{1, 0.82f, 0.2f}, {0.95f, 0.3f, 0.35f}, {0.3f, 0.6f, 0.95f}, {0.35f, 0.8f, 0.45f}};
    Color star_color{1, 0.86f, 0.38f};

    /// Times are in seconds. For pairs, each piece gets a random value between the two.
    struct Confetti {
        Vec2 speed{320, 760};
        Vec2 life{1.7f, 2.7f};
        float drag = 3; ///< the speed is multiplied by exp(-drag) each second
        float gravity = 520; ///< speed gained downwards per second
        float stagger = 0.06f; ///< the longest time before a piece appears
        float size = 1; ///< factor
        float radius = 10; ///< of the disc where the pieces start
        float stars = 0.08f; ///< the share of stars among the pieces
    };

    CelebrationFx();
    /// A burst in the direction `angle_deg`, in a cone as wide as `spread_deg`.
    int confetti(Vec2 at, int count, float angle_deg, float spread_deg)
    {
        return confetti(at, count, angle_deg, spread_deg, {});
    }
    int confetti(Vec2 at, int count, float angle_deg, float spread_deg, const Confetti& opts);
    /// Paper falls from a line at the height `y`. All pieces appear within `seconds`. `size_k` is a factor.
    int shower(float x_from, float x_to, float y, int count, double seconds, float size_k = 1);
    /// Stars twinkle in an ellipse with the half axes `extents`. All appear within `stagger` seconds.
    int glints(Vec2 at, int count, Vec2 extents, float stagger = 0.35f, float size_k = 1);
    void clear();
    /// Includes the pieces that haven't appeared yet.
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
        float age = 0; ///< negative until the piece appears
        float drag = 0, gravity = 0;
        float rotation = 0, spin = 0; ///< in the plane of the screen
        float flip = 0, flip_speed = 0; ///< around its own axis
        Vec2 half{0};
        float sway = 0, seed = 0;
    };
    struct Mesh;

    bool _may_emit() const;
    float _between(float from, float to) { return std::lerp(from, to, float(_random.unit())); }
    Shape _paper();
    Color _paper_color();
    /// Returns null if the layer is full.
    Piece* _spawn(Piece piece, float size_k);
    static void _step(Piece& piece, float seconds);
    static void _add(Mesh& mesh, const Piece& piece);

    std::vector<Piece> _pieces;
    Random _random = Random::from_entropy();
};
