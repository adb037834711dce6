/*
 * Turns a position on the board into the index of a landing, or -1. A drag goes through
 * `LandingAim`: `pick` chooses from the true position, then `pulled` moves only the displayed one.
 * A tap goes through `LandingTap`, which prefers exact cells to distance. Both measure with
 * `cells_between`.
 */
#include "game/table/board/hand/landing_aim.h"
#include "game/interface/settings/settings_manager.h"
#include <glm/geometric.hpp>

using Layout = LudoBoardLayout;

// Height is ignored, so a lifted pawn is as near as one on the board.
float cells_between(Vec3 from, Vec3 to)
{
    return glm::length(Vec2(to.x - from.x, to.z - from.z)) / Layout::CELL_PITCH;
}

LandingAim::LandingAim(const BoardTuning& tuning, int magnet_level)
    : snap_radius(float(tuning.drag_snap_radius_cells)),
      reach(snap_radius),
      hysteresis(float(tuning.drag_snap_hysteresis_cells)),
      strength(float(tuning.drag_magnet_strength))
{
    if (magnet_level == SettingsManager::STRONG)
        reach = std::max(snap_radius, STRONG_SNAP_RADIUS_CELLS);
    else if (magnet_level == SettingsManager::MAXIMAL)
        reach = 1e6f;
}

int LandingAim::pick(const DragDestinations& landings, Vec3 point, Vec3 origin, int aimed) const
{
    int chosen = -1;
    float least = reach;
    for (int i = 0; i < int(landings.size()); i++)
        if (const float distance = cells_between(point, landings[std::size_t(i)].world);
            distance < least || (distance == least && chosen < 0)) {
            chosen = i;
            least = distance;
        }
    // The landing chosen before stays unless another is nearer by more than the hysteresis, so
    // that the aim does not flicker. With 0.2, one at 0.6 holds against another at 0.5.
    if (aimed >= 0 && aimed < int(landings.size()) && aimed != chosen) {
        const float distance = cells_between(point, landings[std::size_t(aimed)].world);
        if (distance <= reach + hysteresis && (chosen < 0 || least + hysteresis >= distance)) {
            chosen = aimed;
            least = distance;
        }
    }
    // Beyond the snap radius, a pawn nearer to its origin than to the landing counts as not moved,
    // or a long reach would grab it at once.
    const bool is_still_at_home = least > snap_radius && cells_between(point, origin) < least;
    return is_still_at_home ? -1 : chosen;
}

Vec3 LandingAim::pulled(Vec3 point, Vec3 landing) const
{
    const float radius = std::max(snap_radius + hysteresis, 0.0001f);
    const float distance = cells_between(point, landing);
    if (strength <= 0 || distance > radius)
        return point;
    const float near = glm::clamp(1 - distance / radius, 0.f, 1.f);
    // At the edge `near` is 0 and the pull is 0.75 of the strength; halfway, it is 0.875; over the
    // landing, the full strength.
    const float pull = strength * std::lerp(MAGNET_ENTRY_SHARE, 1.f, near * near * (3 - 2 * near));
    return {std::lerp(point.x, landing.x, pull), point.y, std::lerp(point.z, landing.z, pull)};
}

int LandingTap::pick(const DragDestinations& landings, std::optional<Cell> hit,
    const std::function<std::optional<Vec3>(float height)>& point_at)
{
    if (hit)
        for (int i = 0; i < int(landings.size()); i++)
            if (landings[std::size_t(i)].cell == hit)
                return i;
    int nearest = -1;
    float least = TAP_SNAP_RADIUS_CELLS;
    bool is_on_way = false;
    for (int i = 0; i < int(landings.size()); i++) {
        const DragDestination& landing = landings[std::size_t(i)];
        const auto point = point_at(landing.world.y);
        if (!point)
            continue;
        if (landing.cell == Layout::cell_at(*point))
            return i;
        // Landings may differ in height, and the pointer may then meet a different cell for each.
        is_on_way |= Layout::is_on_way(Layout::cell_at(*point));
        if (const float distance = cells_between(*point, landing.world); distance <= least) {
            nearest = i;
            least = distance;
        }
    }
    // The ring around an occupied landing extends over the edge of its cell.
    const bool is_on_ring =
        !hit && nearest >= 0 && landings[std::size_t(nearest)].is_occupied() && least <= RING_RADIUS_CELLS;
    return is_on_way && !is_on_ring ? -1 : nearest;
}
