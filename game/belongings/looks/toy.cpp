/*
 * Reads the plans of looks once and turns a plan into nodes that can be animated. The constructor
 * builds the parts recursively, child parts under their parents, and notes the nodes that have
 * tracks; pose then only goes through these notes. Nodes and mesh names refer to the plan by its
 * address, so it must stay in place.
 */
#include "game/belongings/looks/toy.h"
#include "engine/base/log.h"
#include "engine/world/meshes/surface_shader.h"
#include "game/shared/goods/looks.h"
#include "game/table/board/pawns/pawn_looks.h"

const ToyPlan* Toy::plan_of(std::string_view id)
{
    static const auto plans = [] {
        // The keys point into the ids of the records, so the records must outlive this map.
        std::map<std::string_view, ToyPlan> all;
        const auto read = [&](const Good& good) {
            if (good.shape.empty())
                return;
            // emplace keeps the first plan if an id occurs twice. Faults are only logged; the plan
            // stays available.
            for (const std::string& line : all.emplace(good.id, good.shape).first->second.faults())
                log_warning("Toy: « {} » ne se laisse pas construire : {}", good.id, line);
        };
        for (const Good* good : all_goods())
            read(*good);
        for (const Good& arena : ArenaSkinCatalog::shared().all())
            read(arena);
        return all;
    }();
    const auto found = plans.find(id);
    return found == plans.end() ? nullptr : &found->second;
}

/// The shader for lights. With `is_alive`, lamps pulse over three seconds, the light of a beacon rotates, and now and
/// then somebody passes behind a window. This is only visible while something else is drawn anyway.
static std::shared_ptr<SurfaceShader> _lights(bool is_alive)
{
    // The shade selects the lights: red at least 0.999, blue from 0.12 to 0.4. Green then chooses
    // the kind: above 0.72 a beacon with a strength of 0.35 to 1.75, below 0.6 a window that dims
    // to 0.3, between them a pulsing lamp.
    return std::make_shared<SurfaceShader>("toy lights",
        std::string(R"(
void surface(inout Surface s)
{
    float now = )")
            + (is_alive ? "time" : "0.0") + R"(;
    float lit = step(0.999, s.shade.r) * step(0.12, s.shade.b) * step(s.shade.b, 0.4);
    float breath = 0.85 + 0.15 * sin(now * 2.1) * sin(now * 0.7);
    vec2 way = normalize(s.normal.xz + vec2(0.0001));
    float beam = max(dot(way, vec2(sin(now), cos(now))), 0.0);
    float passing = smoothstep(0.97, 0.99, dot(way, vec2(sin(now * 0.4), cos(now * 0.4))));
    float strength = s.shade.g > 0.72 ? 0.35 + 1.4 * beam * beam : s.shade.g < 0.6 ? 1.0 - 0.7 * passing : breath;
    s.color = mix(s.color, vec3(1.0, 0.55, 0.14), lit);
    s.emission += lit * vec3(0.8, 0.39, 0.08) * strength;
}
)");
}

const std::shared_ptr<Material>& Toy::paint_of(const ToyPlan::Part& part, bool is_alive)
{
    static const auto paints = [] {
        const Look look{.roughness = 0.85f};
        std::array all{std::make_shared<Material>(look, "accent"),
            std::make_shared<Material>(_lights(false), look, "lights"),
            std::make_shared<Material>(_lights(true), look, "living lights"),
            std::make_shared<Material>(Look{.roughness = 1}, "plain")};
        // The plain paint, at index 3, gets no outline.
        for (const int lined : {0, 1, 2})
            all[std::size_t(lined)]->set_next_pass(outline_material(Color::hex("#1A1638"), PawnLooks::OUTLINE_WIDTH));
        return all;
    }();
    const bool shines = std::ranges::any_of(part.shapes, &ToyPlan::Shape::shines);
    return paints[part.is_plain ? 3 : !shines ? 0 : is_alive ? 2 : 1];
}

Toy::Toy(const ToyPlan& plan, int seat) : _plan(plan), _ground(add<Node3D>())
{
    _build(0, seat, *this, 0);
    pose(0);
}

void Toy::_build(int index, int seat, Node& parent, double lag)
{
    const ToyPlan::Part& part = _plan.parts[std::size_t(index)];
    // A part without shapes still gets its nodes below, because other parts may hang from it.
    const auto shape = part.shapes.empty()
        ? nullptr
        : mesh(fmt::format("toy {} {} {}", fmt::ptr(&_plan), index, seat), [&part, seat](MeshBuilder& b) {
              b.surface("toy", paint_of(part));
              ToyPlan::build(b, part, seat);
          });
    for (const Mat4& place : part.places) {
        // The mount holds the place of the copy and the mover is animated. With a single node, a
        // track would overwrite the place.
        auto& mount = (part.stays ? _ground : parent).add<Node3D>();
        mount.set_transform(place);
        auto& mover = mount.add<MeshInstance>(shape);
        mover.set_name(part.name);
        mover.set_casts_shadow(!part.is_plain);
        if (!part.tracks.empty())
            _movers.push_back({&mover, &part, lag});
        // Parts with a negative parent hang from part 0. The loop starts at 1 so that part 0 can't
        // become its own child, which would never end.
        for (int i = 1; i < int(_plan.parts.size()); i++)
            if (std::max(_plan.parts[std::size_t(i)].parent, 0) == index)
                _build(i, seat, mover, lag);
        // With a part lag of 0.1, three copies move 0, 0.1 and 0.2 seconds later than the part's
        // start, and their child parts with them.
        lag += part.lag;
    }
}

void Toy::pose(double time)
{
    for (const auto& [node, part, lag] : _movers)
        for (const ToyPlan::Track& track : part->tracks) {
            const Vec3 value = track.at(time - lag);
            switch (track.kind) {
            case ToyPlan::Track::MOVE:
                node->set_position(value);
                break;
            case ToyPlan::Track::TURN:
                node->set_rotation(value);
                break;
            case ToyPlan::Track::GROW:
                node->set_scale(value);
                break;
            case ToyPlan::Track::FADE:
                node->set_opacity(value.x);
                break;
            }
        }
}
