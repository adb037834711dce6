/*
 * Builds a pawn as a chain of nested nodes and keeps its size, height and heading consistent
 * across them. The contact shadow hangs beside the look, not below it, so resizing, lifting and
 * hiding the pawn each have to carry it along. Animations may turn the mesh root directly; the
 * stored heading is then stale until it is read back.
 */
#include "game/table/board/pawns/pawn_figure.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/meshes/surface_shader.h"
#include <glm/gtc/constants.hpp>

static constexpr float CONTACT_SHADOW_RADIUS = 0.115f;
static constexpr double CONTACT_SHADOW_OPACITY = 0.5;
static constexpr float CONTACT_SHADOW_HEIGHT = 0.008f;

static Node3D& _part(Node& parent, std::string name)
{
    auto& part = parent.add<Node3D>();
    part.set_name(std::move(name));
    return part;
}

MeshInstance* PawnFigure::find_mesh_instance(Node3D& look)
{
    if (auto* own = dynamic_cast<MeshInstance*>(&look))
        return own;
    const auto meshes = look.all<MeshInstance>();
    return meshes.empty() ? nullptr : meshes.front();
}

static Node3D* _sized_part(Node3D& look)
{
    MeshInstance* mesh = PawnFigure::find_mesh_instance(look);
    return mesh ? mesh : &look;
}

// The initialisers depend on the order in which the members are declared: each node needs its
// parent, and the shadow needs stature and mesh_root. mesh_node points into look, and stays valid
// when ownership of look moves to mesh_root.
PawnFigure::PawnFigure(int pawn_id, std::unique_ptr<Node3D> look)
    : pawn_id(pawn_id),
      footing(_part(*this, "Footing")),
      ground(_part(footing, "Ground")),
      socket(_part(footing, "EmoteSocket")),
      stature(_part(footing, "Stature")),
      yield_lift(_part(stature, "YieldLift")),
      visual_pivot(_part(yield_lift, "VisualPivot")),
      mesh_root(_part(visual_pivot, "MeshRoot")),
      mesh_node(_sized_part(*look)),
      _contact_shadow(_add_contact_shadow())
{
    set_name(fmt::format("Pawn_{}", pawn_id));
    set_mark("pawn_id", pawn_id);
    if (const auto* degrees = look->mark<float>("facing_yaw_offset_deg"))
        look->set_rotation(look->rotation() + UP * glm::radians(*degrees));
    mesh_root.add_child(std::move(look));
}

/// Dark below the pawn and transparent at the edge, whatever the lighting.
static std::shared_ptr<Material> _shadow_material()
{
    auto shader = std::make_shared<SurfaceShader>("pawn_contact_shadow", R"(
uniform float opacity;
void surface(inout Surface s)
{
    float far = length(s.uv - 0.5) * 2.0;
    s.color = vec3(0.004, 0.004, 0.012);
    s.opacity = opacity * smoothstep(1.0, 0.28, far);
}
)");
    shader->defaults.set("opacity", CONTACT_SHADOW_OPACITY);
    return std::make_shared<Material>(shader,
        Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND, .priority = -1}, "contact shadow");
}

Node3D& PawnFigure::_add_contact_shadow()
{
    const auto square = mesh("contact shadow",
        [](MeshBuilder& b) { b.surface("shadow", _shadow_material()).sheet(Vec2(2 * CONTACT_SHADOW_RADIUS)); });
    auto& shadow = stature.add<MeshInstance>(square);
    shadow.set_name("ContactShadow");
    shadow.set_position({0, CONTACT_SHADOW_HEIGHT, 0});
    shadow.set_casts_shadow(false);
    mesh_root.shown_changed.connect(&shadow, [this, &shadow] { shadow.set_visible(mesh_root.is_visible()); });
    return shadow;
}

// Tweens that scale mesh_node directly leave the shadow's scale behind until this is called.
void PawnFigure::set_size(float size)
{
    mesh_node->set_scale(size);
    _contact_shadow.set_scale(size);
}

void PawnFigure::stand()
{
    mesh_root.show();
    mesh_root.set_position(Vec3(0));
    mesh_root.set_scale(1);
}

// Heights are relative to a board at 0. At 0.3 up, the shadow's offset is 0.008 - 0.3 = -0.292,
// which puts it back on the board. At -0.2, in a pit, the offset stays 0.008 and the shadow sinks
// along, while ground moves up by 0.2.
void PawnFigure::place_at(Vec3 position)
{
    set_position(position);
    ground.set_position({0, -position.y, 0});
    _contact_shadow.set_position({0, CONTACT_SHADOW_HEIGHT - std::max(position.y, 0.f), 0});
}

// Wraps the heading into the range from -π up to but not including π: 3.5 becomes 3.5 - 2π, about
// -2.78.
void PawnFigure::set_heading(float heading)
{
    constexpr float TURN = glm::two_pi<float>();
    _heading = heading - TURN * std::floor(heading / TURN + 0.5f);
    mesh_root.set_rotation({0, *_heading, 0});
}

void PawnFigure::read_heading()
{
    set_heading(mesh_root.rotation().y);
}

// The zero vector means that no heading has been set yet.
Vec3 PawnFigure::facing_direction() const
{
    return _heading ? Vec3(-std::sin(*_heading), 0, -std::cos(*_heading)) : Vec3(0);
}

// Includes hops and squashes of the mesh root and visual pivot, but not the yield lift. It is 0
// for a figure without bounds.
float PawnFigure::head_height() const
{
    const Bounds bounds = mesh_root.bounds().moved(mesh_root.transform());
    return bounds.is_empty() ? 0 : std::max(0.f, (visual_pivot.transform() * Vec4(bounds.to, 1)).y);
}
