/*
 * Throws pieces of paper, stars and glints, moves them every frame and draws them all as one mesh.
 * `confetti`, `shower` and `glints` take places in interface coordinates, convert them to the
 * control's own and add pieces through `_spawn`, which also starts processing. `process` moves the
 * pieces and removes those whose life is over, and `draw` turns the visible ones into quads. A
 * piece with a negative age is waiting: it counts towards the capacity but is neither moved nor
 * drawn.
 */
#include "game/interface/widgets/effects/celebration_fx.h"
#include "engine/base/curve.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/motion/motion.h"
#include <glm/geometric.hpp>
#include <numbers>

static constexpr float FULL_TURN = float(2 * std::numbers::pi);
/// How long a piece takes to pop up, and the last part of its life, in which it fades.
static constexpr float POP_SECONDS = 0.16f, FADE_PART = 0.28f;

static Vec2 _direction(float angle)
{
    return {std::cos(angle), std::sin(angle)};
}

CelebrationFx::CelebrationFx()
{
    // `_spawn` never exceeds this capacity, so adding pieces doesn't move the existing ones in
    // memory.
    _pieces.reserve(CAPACITY);
    set_pointer_mode(PointerMode::IGNORE);
    shown_changed.connect(this, [this] {
        if (!is_shown())
            clear();
    });
}

void CelebrationFx::clear()
{
    _pieces.clear();
    set_process(false);
    queue_redraw();
}

// ---------------------------------------------------------------------------------------------------------------------
// Emissions

bool CelebrationFx::_may_emit() const
{
    // An empty palette must stop the emission, as `_paper_color` picks an entry from it.
    return is_shown() && !Motion::reduced() && !palette.empty();
}

CelebrationFx::Shape CelebrationFx::_paper()
{
    // The limits add up: 46 % strips, 22 % squares, 18 % dots and 14 % ribbons. A draw of 0.7
    // gives a dot.
    const double drawn = _random.unit();
    return drawn < 0.46 ? STRIP : drawn < 0.68 ? SQUARE : drawn < 0.86 ? DOT : RIBBON;
}

Color CelebrationFx::_paper_color()
{
    return palette[_random.below(std::uint32_t(palette.size()))];
}

CelebrationFx::Piece* CelebrationFx::_spawn(Piece piece, float size_k)
{
    /// The range of the half width and, if it is different, that of the half height.
    static constexpr std::pair<Vec2, Vec2> SIZES[] = {
        {{1.5f, 2.4f}, {3, 5}}, {{2, 3}, {}}, {{1.9f, 2.9f}, {}}, {{1, 1.4f}, {6, 9}}, {{4, 6}, {}}, {{5, 9}, {}}};
    if (_pieces.size() >= CAPACITY)
        return nullptr;
    // The table is indexed by shape, so its rows must follow the order of the enum.
    const auto& [width, height] = SIZES[piece.shape];
    piece.half.x = _between(width.x, width.y);
    // Without a range of its own, the height equals the width.
    piece.half.y = height == Vec2(0) ? piece.half.x : _between(height.x, height.y);
    piece.half *= size_k;
    // Drawing divides by the life, so it must not be 0.
    piece.life = std::max(piece.life, 0.1f);
    piece.rotation = _between(0, FULL_TURN);
    piece.spin = piece.shape == GLINT ? _between(-1.2f, 1.2f) : _between(-7, 7);
    piece.flip = _between(0, FULL_TURN);
    piece.flip_speed = _between(5, 13) * (_random.below(2) ? 1.f : -1.f);
    piece.sway = _between(8, 22);
    piece.seed = _between(0, FULL_TURN);
    set_process(true);
    queue_redraw();
    // Null when the capacity is reached. Otherwise the pointer is for adjusting the piece right
    // away, as `shower` does; removing pieces later can move it.
    return &_pieces.emplace_back(piece);
}

int CelebrationFx::confetti(Vec2 at, int count, float angle_deg, float spread_deg, const Confetti& opts)
{
    const Vec2 center = to_interface().inverse() * at;
    int created = 0;
    for (; created < count && _may_emit(); created++) {
        const bool is_star = _random.unit() < double(opts.stars);
        // The spread is centered on the angle: -90 with a spread of 60 gives -120 to -60, which is
        // upwards, since y grows downwards.
        const float angle = (angle_deg + _between(-0.5f, 0.5f) * spread_deg) * FULL_TURN / 360;
        // The square root spreads the starts evenly over the disc. Without it they would crowd in
        // the middle.
        const Vec2 start = _direction(_between(0, FULL_TURN)) * opts.radius * std::sqrt(_between(0, 1));
        // The stagger becomes a negative age, so the pieces appear one after another. At full
        // capacity the loop ends, and the result is less than `count`.
        if (!_spawn({.shape = is_star ? STAR : _paper(),
                        .color = is_star ? star_color : _paper_color(),
                        .position = center + start,
                        .velocity = _direction(angle) * _between(opts.speed.x, opts.speed.y),
                        .life = _between(opts.life.x, opts.life.y),
                        .age = -_between(0, opts.stagger),
                        .drag = opts.drag,
                        .gravity = opts.gravity},
                opts.size))
            break;
    }
    return created;
}

int CelebrationFx::shower(float x_from, float x_to, float y, int count, double seconds, float size_k)
{
    const Transform2D to_own = to_interface().inverse();
    int created = 0;
    for (; created < count && _may_emit(); created++) {
        const bool is_star = _random.unit() < 0.06;
        Piece* piece = _spawn({.shape = is_star ? STAR : _paper(),
                                  .color = is_star ? star_color : _paper_color(),
                                  .position = to_own * Vec2(_between(x_from, x_to), y - _between(0, 30)),
                                  .velocity = {_between(-40, 40), _between(60, 150)},
                                  .life = _between(2.4f, 3.3f),
                                  .age = -_between(0, float(seconds)),
                                  .drag = 2.4f,
                                  .gravity = 400},
            size_k * _between(0.85f, 1.05f));
        if (!piece)
            break;
        // Wider than the sway of 8 to 22 that `_spawn` gives, so it can only be set afterwards.
        piece->sway = _between(26, 54);
    }
    return created;
}

int CelebrationFx::glints(Vec2 at, int count, Vec2 extents, float stagger, float size_k)
{
    const Transform2D to_own = to_interface().inverse();
    int created = 0;
    for (; created < count && _may_emit(); created++) {
        // Evenly spread as in `confetti`, but over an ellipse whose half axes are `extents`.
        const Vec2 place = at + _direction(_between(0, FULL_TURN)) * extents * std::sqrt(_between(0, 1));
        if (!_spawn({.shape = GLINT,
                        .color = star_color.mixed({}, _between(0.2f, 0.7f)),
                        .position = to_own * place,
                        .velocity = {0, -_between(6, 24)},
                        .life = _between(0.45f, 0.8f),
                        .age = -_between(0, stagger),
                        .drag = 1.5f},
                size_k))
            break;
    }
    return created;
}

// ---------------------------------------------------------------------------------------------------------------------
// Flight

void CelebrationFx::_step(Piece& piece, float seconds)
{
    piece.age += seconds;
    if (piece.age < 0 || piece.age >= piece.life)
        return;
    const float flown = std::min(seconds, piece.age); // a piece that appears now has flown for only part of the frame
    // The exponential makes the loss of speed independent of the frame rate: a drag of 2.4 leaves
    // about 30 % after half a second, however many frames that takes.
    piece.velocity *= std::exp(-piece.drag * flown);
    piece.velocity.y += piece.gravity * flown;
    piece.position += piece.velocity * flown;
    // Moves the position and not the velocity, so drag doesn't dampen the sway. The seed keeps the
    // pieces out of step.
    piece.position.x += std::sin(3.1f * piece.age + piece.seed) * piece.sway * flown;
    piece.rotation += piece.spin * flown;
    piece.flip += piece.flip_speed * flown;
}

void CelebrationFx::process(double seconds)
{
    for (Piece& piece : _pieces)
        _step(piece, float(seconds));
    std::erase_if(_pieces, [](const Piece& piece) { return piece.age >= piece.life; });
    set_process(is_active());
    queue_redraw();
}

// ---------------------------------------------------------------------------------------------------------------------
// Drawing

struct CelebrationFx::Mesh {
    std::vector<CanvasVertex> vertices;
    // With 16 bits, one mesh can address 65536 vertices. Paper takes four, and a star or glint
    // eight.
    std::vector<std::uint16_t> indices;

    /// `corners` are in order. `cell` is the cell of the texture to draw.
    void quad(const std::array<Vec2, 4>& corners, float cell, Color color)
    {
        static constexpr Vec2 CORNERS[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
        const auto first = std::uint16_t(vertices.size());
        for (std::size_t i = 0; i < 4; i++) {
            // Stays half a texel inside the cell, so filtering doesn't pick up the neighboring
            // one. Cell 1 runs from 16.5 to 31.5.
            const Vec2 uv = (Vec2(cell * 16 + 0.5f, 0.5f) + CORNERS[i] * 15.f) / Vec2(32, 16);
            vertices.push_back({corners[i], uv, color});
        }
        for (int i : {0, 1, 2, 0, 2, 3})
            indices.push_back(std::uint16_t(first + i));
    }
};

/// A texture with a square and a disc side by side, both with soft edges.
static const std::shared_ptr<Texture>& _atlas()
{
    static const auto texture = [] {
        Image image(32, 16);
        for (int y = 0; y < 16; y++)
            for (int x = 0; x < 32; x++) {
                const float from_center = glm::distance(Vec2(float(x) + 0.5f, float(y) + 0.5f), Vec2(24, 8));
                const bool is_in_square = x >= 1 && x <= 14 && y >= 1 && y <= 14;
                // The disc is opaque up to 6 texels from its center and fades out at 7. The square
                // keeps a clear border of one texel.
                const float opacity = x < 16 ? float(is_in_square) : std::clamp(7 - from_center, 0.f, 1.f);
                std::uint8_t* pixel = image.at(x, y);
                // White, so that the color of the vertices alone decides the tint.
                std::fill_n(pixel, 3, std::uint8_t(255));
                pixel[3] = std::uint8_t(std::lround(opacity * 255));
            }
        return std::make_shared<Texture>(image);
    }();
    return texture;
}

void CelebrationFx::_add(Mesh& mesh, const Piece& piece)
{
    if (piece.age < 0)
        return;
    const float share = piece.age / piece.life;
    // Stays 0 for the first 72 % of the life. At 86 % it is 0.5, which makes the scale 1 - 0.275 =
    // 0.725 and the opacity 1 - 0.25 = 0.75 of the full value.
    const float fading = std::max((share - (1 - FADE_PART)) / FADE_PART, 0.f);
    float scale = float(shape(std::min(double(piece.age / POP_SECONDS), 1.0), BACK_OUT)) * (1 - 0.55f * fading);
    Color color = piece.color.with_alpha(piece.color.a * (1 - fading * fading));
    if (piece.shape == GLINT) {
        // A glint swells and shrinks in one half wave over its life, with a flicker between 0.7
        // and 1, so it needs no fading.
        scale = std::sin(FULL_TURN / 2 * share) * (0.85f + 0.15f * std::sin(40 * piece.age + piece.seed));
        color = piece.color;
    }
    const Vec2 at = piece.position, along = _direction(piece.rotation), across{-along.y, along.x};
    Vec2 half = piece.half * scale;
    // Relies on the order of the enum. These shapes are two slim diamonds that cross at right
    // angles.
    if (piece.shape >= STAR) {
        const float thickness = half.y * (piece.shape == STAR ? 0.26f : 0.16f);
        for (const auto& [longer, shorter] : {std::pair(across, along), std::pair(along, across)}) {
            const Vec2 length = longer * half.y, width = shorter * thickness;
            mesh.quad({at - length, at + width, at + length, at - width}, 0, color);
        }
        return;
    }
    // Tumbling paper: narrow when seen from the side, and darker on its back.
    const float turned = std::cos(piece.flip), face = std::abs(turned);
    // The lower limits keep a piece visible when it is seen exactly from the side.
    if (piece.shape == DOT)
        half.y *= std::max(face, 0.3f);
    else
        half.x *= std::max(face, 0.14f);
    // Full brightness from the front, 0.92 from the back, and about 0.6 from the side.
    const float shade = (0.6f + 0.4f * face) * (turned < 0 ? 0.92f : 1);
    const Vec2 x = along * half.x, y = across * half.y;
    mesh.quad({at - x - y, at + x - y, at + x + y, at - x + y}, piece.shape == DOT ? 1 : 0,
        {color.r * shade, color.g * shade, color.b * shade, color.a});
}

void CelebrationFx::draw(Canvas& canvas)
{
    Mesh mesh;
    for (const Piece& piece : _pieces)
        _add(mesh, piece);
    if (!mesh.indices.empty())
        canvas.triangles(mesh.vertices, mesh.indices, _atlas());
}
