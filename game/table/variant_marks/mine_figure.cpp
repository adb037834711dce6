/*
 * Builds a mine from a crater, a glowing ring and a spiky body with a beacon on top, then animates
 * them. `move()` derives the blinking and breathing from the clock alone, and `rest()` puts both
 * back to their plain state. `drop_in()` moves only the body, while `sink()` flattens the whole
 * figure and ends its life.
 */
#include "game/table/variant_marks/mine_figure.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/interface/widgets/motion/motion.h"
#include <glm/gtc/constants.hpp>

static constexpr int SPIKES = 5;
static constexpr Vec3 MIDDLE{0, 0.1f, 0};
static constexpr double BLINK_SECONDS = 0.9;

static std::string _text(Color color)
{
    return fmt::format("{:.3f} {:.3f} {:.3f}", color.r, color.g, color.b);
}

std::shared_ptr<Mesh> MineFigure::body_mesh(Color ball, Color spikes, Color edge)
{
    // The name contains all three colours, so that mines in different colours don't share one.
    return mesh(fmt::format("mine {} {} {}", _text(ball), _text(spikes), _text(edge)), [=](MeshBuilder& b) {
        b.surface("mine", marks::toy(edge)).color(painted(ball)).corners(14).at(MIDDLE).sphere(0.23f);
        b.color(painted(spikes)).corners(4);
        for (int i = 0; i < SPIKES; i++) {
            const float angle = glm::two_pi<float>() * float(i) / SPIKES + 0.3f;
            // Before normalizing, the height is 0.55 against a horizontal length of 1, so the
            // spikes point about 29 degrees upwards.
            const Vec3 out = glm::normalize(Vec3(std::cos(angle), 0.55f, std::sin(angle)));
            const Mat4 turned = glm::mat4_cast(Quat(UP, out));
            b.at(glm::translate(Mat4(1), MIDDLE + out * 0.28f) * turned).cone(0.07f, 0, 0.17f);
        }
    });
}

static std::shared_ptr<Mesh> _crater()
{
    return mesh("mine crater", [](MeshBuilder& b) { b.surface("crater", marks::flat()).color(ink::DARK).disc(0.34f); });
}

// `beacon` is added to `body`, so `body` has to be declared before it in the class.
MineFigure::MineFigure(Color accent)
    : crater(marks::add_part(*this, "Crater", _crater())),
      glow(marks::add_part(*this, "Glow", marks::flat_ring(0.33f, 0.42f), {0, 0.01f, 0}, accent)),
      body(add<Node3D>()),
      beacon(marks::add_part(body, "Beacon", marks::ball(0.075f), MIDDLE + UP * 0.26f)),
      _accent(accent)
{
    set_scale(marks::CELL_PITCH);
    body.set_name("Body");
    marks::add_part(body, "Ball", body_mesh(marks::MINE_BODY, accent));
}

void MineFigure::move(double time)
{
    // Lit in the first half of each 0.9 seconds: at 1.0 the remainder is 0.1, so it is lit, and at
    // 1.4 it is 0.5, so it is dark.
    beacon.set_tint(std::fmod(time, BLINK_SECONDS) < BLINK_SECONDS / 2 ? Color() : _accent.darkened(0.45f));
    const float breath = 1 + 0.08f * float(std::sin(5 * time));
    glow.set_scale({breath, 1, breath});
}

void MineFigure::rest()
{
    beacon.set_tint({});
    glow.set_scale(1);
}

void MineFigure::drop_in()
{
    if (Motion::reduced())
        return;
    // Starts 0.7 cells up, tall and thin. The crater and the glow stay on the board.
    body.set_position({0, 0.7f, 0});
    body.set_scale({0.7f, 1.3f, 0.7f});
    tween(body).height(0).over(0.32).curve(BOUNCE_OUT);
    tween(body).scale(1).over(0.32).curve(BACK_OUT);
}

void MineFigure::sink()
{
    if (Motion::reduced()) {
        queue_free();
        return;
    }
    // Keeps the current width and reduces the height to a hundredth. The figure must not be used
    // once this has ended.
    const Vec3 flat = scale() * Vec3(1, 0.01f, 1);
    tween(*this).scale(flat).over(0.35).curve(QUAD_IN).call([this] { queue_free(); });
}
