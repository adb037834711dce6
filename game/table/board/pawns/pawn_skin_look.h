#pragma once
#include "engine/world/meshes/mesh.h"

/// Gives the skin that a pawn wears the colour of its seat.
///
///     pawn.set_mesh(skin);
///     pawn.set_surface_material(0, PawnSkinLook::camp_surface_material(*skin, service<PawnLooks>().material(seat)));
///
/// The same with the seat's own mesh gives the pawn its looks back.
struct PawnSkinLook {
    /// The name of `skin_matte`, by which a mesh is known to be made for any colour.
    static constexpr std::string_view SKIN_MATTE_PATH = "resources/materials/pawns/skin_matte";
    static constexpr float OUTLINE_DARKEN = 0.72f;

    /// For the first surface of a skin: chalk with an outline, white until it is worn.
    static const std::shared_ptr<Material>& skin_matte();
    static bool is_matte(const Mesh& mesh);

    /// What the first surface of a skin is drawn with when worn by a seat whose pawns are made of `camp_material`: the
    /// skin's own chalk in that colour, else that very material.
    static std::shared_ptr<Material> camp_surface_material(
        const Mesh& mesh, const std::shared_ptr<Material>& camp_material);
    /// White for no material.
    static Color camp_color(const std::shared_ptr<Material>& camp_material);
    static Color outline_color(Color camp) { return camp.darkened(OUTLINE_DARKEN).with_alpha(1); }
};
