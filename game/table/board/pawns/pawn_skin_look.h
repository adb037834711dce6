#pragma once
#include "engine/world/meshes/mesh.h"

/// Gives the skin that a pawn wears the colour of its seat.
///
///     pawn.set_mesh(skin);
///     pawn.set_surface_material(0, PawnSkinLook::camp_surface_material(*skin, service<PawnLooks>().material(seat)));
///
/// The same call with the seat's own mesh restores the pawn's plain look.
struct PawnSkinLook {
    /// The name of `skin_matte`. A mesh with a material of this name can be worn in any colour.
    static constexpr std::string_view SKIN_MATTE_PATH = "resources/materials/pawns/skin_matte";
    static constexpr float OUTLINE_DARKEN = 0.72f;

    /// The material for the first surface of a skin: matte with an outline, and white until a pawn wears it.
    static const std::shared_ptr<Material>& skin_matte();
    static bool is_matte(const Mesh& mesh);

    /// Returns the material for the first surface of a skin worn by a seat with `camp_material`: the skin's own matte
    /// material in the seat's colour or, if the skin has none, `camp_material` itself.
    static std::shared_ptr<Material> camp_surface_material(
        const Mesh& mesh, const std::shared_ptr<Material>& camp_material);
    /// Returns white if there is no material.
    static Color camp_color(const std::shared_ptr<Material>& camp_material);
    static Color outline_color(Color camp) { return camp.darkened(OUTLINE_DARKEN).with_alpha(1); }
};
