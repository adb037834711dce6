/*
 * Recognises skins that can be recoloured by the name of their first surface's material, and gets
 * their coloured copies from PawnLooks.
 */
#include "game/table/board/pawns/pawn_skin_look.h"
#include "engine/scene/tree.h"
#include "game/table/board/pawns/pawn_looks.h"

const std::shared_ptr<Material>& PawnSkinLook::skin_matte()
{
    // Built on first use and then shared, so colours must go to copies.
    static const auto chalk = [] {
        auto material = std::make_shared<Material>(Look{.roughness = 0.95f}, std::string(SKIN_MATTE_PATH));
        material->set_next_pass(outline_material(outline_color({}), PawnLooks::OUTLINE_WIDTH));
        return material;
    }();
    return chalk;
}

bool PawnSkinLook::is_matte(const Mesh& mesh)
{
    const auto material = mesh.surface_count() ? mesh.surface(0).material : nullptr;
    return material && material->name() == SKIN_MATTE_PATH;
}

std::shared_ptr<Material> PawnSkinLook::camp_surface_material(
    const Mesh& mesh, const std::shared_ptr<Material>& camp_material)
{
    // A null camp_material is returned as it is, even for a matte skin.
    if (!camp_material || !is_matte(mesh))
        return camp_material;
    return service<PawnLooks>().tinted(*mesh.surface(0).material, camp_color(camp_material));
}

Color PawnSkinLook::camp_color(const std::shared_ptr<Material>& camp_material)
{
    return camp_material ? camp_material->color() : Color();
}
