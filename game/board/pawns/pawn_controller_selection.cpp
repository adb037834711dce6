/*
 * Marks the pawns that may be moved and turns presses into signals about them. An offer gives each
 * pawn a halo and a pulse, which have to be taken away again before the next offer. A press casts
 * a ray through the picture, and the pawn it meets first decides which signal goes out. The chosen
 * pawn is stored only when set_active_pawn_visual is called, not by the press itself.
 */
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/mesh_builder.h"
#include "engine/world/world_view.h"
#include "game/board/pawns/pawn_controller.h"
#include "game/board/table/board_meshes.h"

static constexpr float PAWN_COLLISION_RADIUS = 0.08f;
static constexpr float PAWN_COLLISION_HEIGHT = 0.23f;
static constexpr float PULSE_SCALE_FACTOR = 1.12f;
static constexpr double PULSE_HALF_DURATION = 0.5;
/// Then the pawns stand still, so that the device can rest; the halo stays.
static constexpr int PULSES = 8;

// The former offer is cleared first; otherwise its pawns would keep their halos and pulses once
// _offered is replaced.
void PawnController::request_selection(int, const Ids& pawn_ids)
{
    clear_offer();
    _offered = pawn_ids;
    for (const int id : _offered)
        if (PawnFigure* figure = get_pawn_body(id))
            _start_pulse(*figure);
}

// Leaves the selected pawn as it is, unlike clear_offer, which forgets it too.
void PawnController::suspend_offer()
{
    for (const int id : _offered)
        if (PawnFigure* figure = get_pawn_body(id))
            _stop_pulse(*figure);
    _offered.clear();
}

void PawnController::clear_offer()
{
    suspend_offer();
    _selected_pawn_id = -1;
}

void PawnController::set_active_pawn_visual(int pawn_id)
{
    _selected_pawn_id = pawn_id;
}

/// A glow on the ground tells from afar which pawns can move.
static std::shared_ptr<Mesh> _halo()
{
    return mesh("pawn halo", [](MeshBuilder& b) {
        b.surface("halo",
            std::make_shared<Material>(
                Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND, .priority = 1}));
        const Color gold = Color::hex("#FFD84A");
        // The pale ring ends at 0.094, where the gold one starts and fades outwards, so no gap
        // shows between them.
        add_glow(b, 0.074f, 0.094f, Color::hex("#FFF6C8"), Color::hex("#FFF6C8"), 28);
        add_glow(b, 0.094f, 0.15f, gold.with_alpha(0.9f), gold.with_alpha(0), 28);
    });
}

void PawnController::_start_pulse(PawnFigure& figure)
{
    auto& halo = figure.add<MeshInstance>(_halo());
    halo.set_name("OfferHalo");
    halo.set_position({0, 0.012f, 0});
    // Small pawns still get a halo of at least 0.8, so that it stays easy to see.
    halo.set_scale(std::max(figure.size(), 0.8f));
    halo.set_casts_shadow(false);
    // Has to come before the size is read: a pawn still emerging has a passing scale, which would
    // become the base of the pulse, and both tweens would scale the same mesh.
    figure.emerging.finish_now();
    const float base = figure.size();
    // Each pulse takes half a second up and half a second down, so eight last 8 seconds and end at
    // the base size.
    figure.pulsing = tween(*figure.mesh_node)
                         .scale(base * PULSE_SCALE_FACTOR)
                         .over(PULSE_HALF_DURATION)
                         .curve(SINE_IN_OUT)
                         .then()
                         .scale(base)
                         .over(PULSE_HALF_DURATION)
                         .curve(SINE_IN_OUT)
                         .loops(PULSES);
}

void PawnController::_stop_pulse(PawnFigure& figure)
{
    if (auto* halo = figure.at("OfferHalo"))
        halo->queue_free();
    figure.pulsing.kill();
    const Pawn* pawn = _shown.find(figure.pawn_id);
    // A pulse stopped midway leaves the mesh too large, so the size is set anew from the pawn's
    // place, or to 1 if the pawn is not in _shown.
    figure.set_size(pawn ? _place_of(*pawn).scale : 1);
}

// Returns false in every case, even when a pawn was hit. Pressing the pawn that is already
// selected emits nothing; pressing beside all pawns emits pawn_deactivated, but only if one is
// selected.
bool PawnController::_on_input(const InputEvent& event)
{
    if (_offered.empty() || !tree().input().starts("pawn_select", event))
        return false;
    const int pawn_id = raycast_pawn_at(event.is_pointer() ? event.position : tree().input().pointer());
    if (_offered.contains(pawn_id)) {
        if (pawn_id != _selected_pawn_id)
            pawn_activated.emit(pawn_id);
    } else if (pawn_id >= 0)
        pawn_click_rejected.emit(pawn_id);
    else if (_selected_pawn_id >= 0)
        pawn_deactivated.emit();
    return false;
}

// Gives -1 if there is no camera or nothing is hit. The cylinder has the same size for every pawn,
// however large it is shown, and stands at the figure's position, so a hop of the mesh root does
// not move it.
int PawnController::raycast_pawn_at(Vec2 screen_position) const
{
    const auto* view = WorldView::around(*this);
    const Camera* camera = view ? view->camera() : nullptr;
    if (!camera)
        return -1;
    const Ray ray = camera->ray(screen_position);
    int nearest = -1;
    float least = 1e30f;
    for (const Pawn& pawn : _shown) {
        const PawnFigure* figure = get_pawn_body(pawn.id);
        if (!figure)
            continue;
        const auto hit = ray.hit_cylinder(figure->global_position(), PAWN_COLLISION_RADIUS, PAWN_COLLISION_HEIGHT);
        // Pawns may cover each other in the picture; the smallest distance along the ray wins,
        // whatever their order in _shown.
        if (hit && *hit < least) {
            least = *hit;
            nearest = pawn.id;
        }
    }
    return nearest;
}
