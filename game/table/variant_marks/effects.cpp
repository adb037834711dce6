/*
 * Builds short-lived effects out of meshes, tweens and particles. `explode()` combines the others:
 * a wave, sparks and a sound come first, then either the dud mine or a fireball with smoke. Rings,
 * puffs and duds are freed by the last step of their own tween, so callers keep no handle to them.
 * With reduced motion, waves and duds just stand for a moment, and the smoke is left out.
 */
#include "game/table/variant_marks/effects.h"
#include "engine/scene/tree.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/table/board/effects/puff.h"
#include "game/table/variant_marks/mine_figure.h"
#include <glm/gtc/constants.hpp>

using marks::CELL_PITCH;

static const Color GOLD{1, 0.8f, 0.3f};
static const Color FLAME{1, 0.62f, 0.15f};
static const Color SMOKE{0.62f, 0.64f, 0.74f};

void marks::send_wave(Node& parent, Vec3 place, const Wave& wave)
{
    auto& ring =
        add_part(parent, "Wave", flat_ring(0.2f, 0.28f), place + UP * (HEIGHT_OFFSET + 0.04f * CELL_PITCH), wave.color);
    // Only the width follows the scale. The height factor stays at one cell.
    const auto scaled = [](float by) { return Vec3(by, 1, by) * CELL_PITCH; };
    if (Motion::reduced()) {
        // A still ring takes the middle size: a wave from 1 to 3 is shown at 2 for 0.2 seconds,
        // whatever its `seconds`.
        ring.set_scale(scaled((wave.from + wave.to) / 2));
        tween(ring).pause(0.2).call([&ring] { ring.queue_free(); });
        return;
    }
    ring.set_scale(scaled(wave.from));
    auto running = tween(ring);
    running.scale(scaled(wave.to)).over(wave.seconds).curve(QUAD_OUT).then();
    running.scale(scaled(wave.to) * Vec3(1, 0, 1)).over(0.1).call([&ring] { ring.queue_free(); });
}

bool marks::is_low_quality()
{
    // Without a settings service, the quality counts as normal.
    const auto* settings = find_service<SettingsManager>();
    return settings && settings->graphics_quality.get() == SettingsManager::LOW;
}

int marks::particle_count(int count)
{
    // On low quality, 26 becomes 13, but 6 becomes 4 instead of 3, so that a small burst stays
    // visible.
    return is_low_quality() ? std::max(count / 2, 4) : count;
}

void marks::throw_sparks(Node& parent, Vec3 place, Color color, int count)
{
    // Built once and shared by all bursts. The colour comes from the particles, so one mesh serves
    // for every colour.
    static const auto spark = mesh([](MeshBuilder& b) { b.surface("spark", flat()).corners(6).cone(0.5f, 0, 1); });
    start_puff(&parent, place,
        {.count = particle_count(count),
            .lifetime = 0.6f,
            .explosiveness = 0.95f,
            .spread = 70,
            .speed = {2.5f * CELL_PITCH, 5 * CELL_PITCH},
            .gravity = {0, -12 * CELL_PITCH, 0},
            .angle = {0, 360},
            .spin = {-500, 500},
            .size = {0.09f * CELL_PITCH, 0.14f * CELL_PITCH},
            .size_curve = {{0, 1}, {0.6f, 1}, {1, 0}},
            .colors = {color, color.lightened(0.4f), {}},
            .own = {.mesh = spark}});
}

// A mine ------------------------------------------------------------------------------------------------------------

/// A ball, or one with spikes all around, like a bang in a comic.
static std::shared_ptr<Mesh> _cloud(Color color, bool is_spiky)
{
    return mesh(fmt::format("cloud {:.2f} {:.2f}", color.r, color.g), [=](MeshBuilder& b) {
        b.surface("cloud", marks::toy()).color(painted(color)).corners(is_spiky ? 8 : 14).sphere(0.2f);
        if (!is_spiky)
            return;
        constexpr int ROWS = 3, COLUMNS = 7;
        // Three rings of seven spikes, at about -0.15, 0.35 and 0.85 radians above the horizontal.
        // Each ring is turned by half a column against the one below, so the spikes stand in the
        // gaps.
        for (int i = 0; i < ROWS * COLUMNS; i++) {
            const float up = -0.15f + 0.5f * float(i / COLUMNS);
            const float around = glm::two_pi<float>() * (float(i % COLUMNS) + 0.5f * float(i / COLUMNS)) / COLUMNS;
            const Vec3 out(std::cos(up) * std::cos(around), std::sin(up), std::cos(up) * std::sin(around));
            // `out` has length 1, so each spike sits 0.24 from the centre. The rotation takes the
            // cone's axis from `UP` to `out`.
            b.at(glm::translate(Mat4(1), out * 0.24f) * glm::mat4_cast(Quat(UP, out))).corners(4).cone(0.08f, 0, 0.16f);
        }
    });
}

/// Swells, then shrinks to nothing.
static Node3D& _puff(Node& parent, std::string name, std::shared_ptr<Mesh> cloud, Vec3 place, float to, double seconds)
{
    auto& puff = marks::add_part(parent, std::move(name), std::move(cloud), place);
    // Starts small but not at zero. The whole life is 1.4 times `seconds`, as shrinking takes
    // another 0.4.
    puff.set_scale(0.15f * to);
    auto swelling = tween(puff);
    swelling.scale(to).over(seconds).curve(QUAD_OUT).then();
    swelling.scale(0).over(0.4 * seconds).call([&puff] { puff.queue_free(); });
    return puff;
}

static void _smoke(Node3D& blast, double delay)
{
    for (int i = 0; i < 5; i++) {
        const float angle = glm::two_pi<float>() * float(i) / 5 + 0.4f;
        const Vec3 start(0.18f * std::cos(angle), 0.15f, 0.18f * std::sin(angle));
        // The steps run after the loop has ended, so `i` and `start` are copied. Puffs start 0.03
        // seconds apart and alternate between two sizes.
        tween(blast).at(delay + 0.03 * i, [&blast, i, start] {
            Node3D& puff = _puff(blast, "Smoke", _cloud(SMOKE, false), start, i % 2 ? 0.75f : 0.6f, 0.5);
            tween(puff).position(start * 2.2f + UP * 0.75f).over(0.75).curve(QUAD_OUT);
        });
    }
}

/// Shows the mine itself, which hops up and disappears. Most players couldn't see it until now.
static void _show_dud(Node& parent, Vec3 place)
{
    const auto body = MineFigure::body_mesh(marks::MINE_BODY, marks::MINE_ACCENT);
    auto& dud = marks::add_part(parent, "Dud", body, place + UP * (0.2f * CELL_PITCH));
    dud.set_scale(CELL_PITCH);
    if (Motion::reduced()) {
        tween(dud).pause(0.2).call([&dud] { dud.queue_free(); });
        return;
    }
    auto hop = tween(dud);
    hop.height(1.7f * CELL_PITCH).heading(4).over(0.35).curve(QUAD_OUT).then();
    hop.scale(0).over(0.2).curve(BACK_IN).call([&dud] { dud.queue_free(); });
}

// `place` is on the board. Each part adds its own height above it.
void marks::explode(Node& parent, Vec3 place, bool is_lethal)
{
    const double seconds = Motion::reduced() ? 0.2 : 0.55;
    send_wave(parent, place, {is_lethal ? Color{1, 0.95f, 0.7f} : SHIELD_COLOR, seconds, 4.2f});
    throw_sparks(
        parent, place + UP * (0.2f * CELL_PITCH), is_lethal ? GOLD : SHIELD_COLOR.lightened(0.4f), is_lethal ? 26 : 18);
    Sounds::play("sfx_capture", 0.8);
    // A stopped mine ends here, with the wave, the sparks and the sound already started.
    if (!is_lethal) {
        _show_dud(parent, place);
        return;
    }
    auto& blast = parent.add<Node3D>();
    blast.set_name("Explosion");
    blast.set_position(place + UP * HEIGHT_OFFSET);
    // Everything below is a child of this node, so its positions and sizes are in cells.
    blast.set_scale(CELL_PITCH);
    auto& flash = add_part(blast, "Flash", ball(0.3f), {0, 0.2f, 0});
    flash.set_scale(1.4f);
    tween(flash).scale(0).over(0.35 * seconds);
    _puff(blast, "Fireball", _cloud(MINE_ACCENT, true), {0, 0.2f, 0}, 2.7f, 0.7 * seconds);
    _puff(blast, "Fire", _cloud(FLAME, true), {0, 0.22f, 0}, 2.4f, seconds);
    if (!Motion::reduced())
        _smoke(blast, 0.5 * seconds);
    // Must outlast all the children, which are freed with the node. At full motion, the last smoke
    // puff starts after about 0.4 seconds and lasts 0.7, well within the 1.85 seconds here.
    tween(blast).pause(seconds + (Motion::reduced() ? 0.6 : 1.3)).call([&blast] { blast.queue_free(); });
}
