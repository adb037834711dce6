/*
 * Draws a comic word on a spiky burst and animates it once. setup() stores the word and builds
 * three polygons from a seed, draw() paints them with the word on top, and play() runs the
 * animation and then frees the control. setup() must come before play(), which takes its starting
 * rotation from the tilt chosen there.
 */
#include "game/table/feedback/comic_pop.h"
#include "engine/base/random.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/motion/motion.h"
#include <numbers>

static const Color INK = Color::hex("#1B1230"), TEXT_COLOR = Color::hex("#FFFDF2");
static const Font COMIC{.family = "display"};

ComicPop::ComicPop()
{
    set_pointer_mode(PointerMode::IGNORE);
    set_translated(false); // callers translate the word
}

void ComicPop::setup(std::string word, int font_size, Color main, Color light, std::uint32_t rng_seed)
{
    _word = std::move(word);
    _font_size = font_size;
    _main = main;
    _light = light;
    // Needs the word and the font size set above, since the burst is as wide as the text requires.
    _build_shapes(rng_seed);
    queue_redraw();
}

static Vec2 _direction(float angle)
{
    return {std::cos(angle), std::sin(angle)};
}

/// Creates spikes of different length around the word, a slightly larger copy as the outline, and a rotated copy behind
/// both.
void ComicPop::_build_shapes(std::uint32_t seed)
{
    // Half a spike: 12 spikes have 24 corners, 15 degrees apart, alternating between tip and
    // notch.
    constexpr float STEP = std::numbers::pi_v<float> / SPIKES;
    const float size = float(_font_size);
    const Vec2 radius{text_size(_word, COMIC, size).x / 2 + 0.6f * size, 1.3f * size};
    // The draws below come from one sequence, so adding or reordering one changes the shape that a
    // seed gives.
    Random random(seed);
    const auto between = [&random](double from, double to) { return float(random.between(from, to)); };
    _tilt = between(0.06, 0.14) * (random.below(2) ? -1.f : 1.f);
    for (std::vector<Vec2>* shape : {&_burst, &_edge, &_shadow})
        shape->clear();
    _reach = {};
    for (int i = 0; i < 2 * SPIKES; i++) {
        const bool is_tip = i % 2 == 0;
        const float angle = float(i) * STEP + between(-0.05, 0.05);
        // Tips reach 1 to 1.38 times the radius, notches 0.7 to 0.76.
        const float reach = is_tip ? 1 + between(0, 0.38) : 0.7f + between(0, 0.06);
        const Vec2 direction = _direction(angle);
        _burst.push_back(direction * radius * reach);
        // The outline adds a distance instead of scaling. At font size 50 it is 4.5 wide at the
        // notches and 10.8 at the tips.
        _edge.push_back(direction * (radius * reach + 0.09f * size * (is_tip ? 2.4f : 1)));
        _shadow.push_back(_direction(angle + 0.6f * STEP) * radius * reach * 1.12f);
        // The burst lies inside the outline and needs no check of its own. ComicPopLayer uses this
        // extent to keep the word off the pawn.
        _reach = glm::max(_reach, glm::max(glm::abs(_edge.back()), glm::abs(_shadow.back())));
    }
}

void ComicPop::draw(Canvas& canvas)
{
    constexpr float SKEW = -0.2f;
    canvas.polygon(_shadow, _light);
    canvas.polygon(_edge, INK);
    canvas.polygon(_burst, _main);

    const float size = float(_font_size), edge = std::round(0.22f * size);
    const float ascent = text_ascent(COMIC, size), descent = text_line_height(COMIC, size) - ascent;
    // Centres the line vertically: ascent 40 and descent 10 put the baseline 15 below the centre,
    // so the text spans 25 either way.
    const Vec2 start{-text_size(_word, COMIC, size).x / 2, (ascent - descent) / 2};
    // Applies to the word alone, as the burst is already drawn.
    canvas.push(Transform2D::make({}, _tilt, Vec2(1)) * Transform2D{{1, 0}, {SKEW, 1}});
    canvas.text(_word, start + Vec2(0.07f, 0.1f) * size, COMIC, size, INK, edge, INK);
    canvas.text(_word, start, COMIC, size, TEXT_COLOR, edge, INK);
    canvas.pop();
}

void ComicPop::play()
{
    // With reduced motion the word neither grows nor turns, and just fades.
    const bool is_calm = Motion::reduced();
    set_scale(is_calm ? 1 : 0.2f);
    set_rotation(is_calm ? 0 : -2.5f * _tilt);
    tween(*this)
        .scale(1)
        .rotation(0)
        .over(Motion::dur(POP_IN))
        .curve(BACK_OUT)
        .pause(HOLD)
        .opacity(0)
        .over(POP_OUT)
        .scale(is_calm ? 1 : 1.22f)
        .over(POP_OUT)
        .curve(QUAD_IN)
        .call([this] { queue_free(); });
}
