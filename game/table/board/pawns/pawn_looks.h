#pragma once
#include "engine/scene/node.h"
#include "engine/world/meshes/mesh.h"
#include "game/ludo/rules/board_config.h"

/// The materials of pawns: one for each seat, and one for each colour in which a skin is worn, shared by all pawns that
/// wear it.
class PawnLooks : public Node {
public:
    static constexpr float OUTLINE_WIDTH = 0.006f;
    static constexpr std::array<std::string_view, BoardConfig::PLAYER_COUNT> SCENES{"scenes/pawns/sm_ludo_pawn_blue",
        "scenes/pawns/sm_ludo_pawn_green", "scenes/pawns/sm_ludo_pawn_red", "scenes/pawns/sm_ludo_pawn_yellow"};

    PawnLooks();

    const std::shared_ptr<Material>& material(int seat) const { return _materials[std::size_t(seat)]; }
    /// Shows or hides the outline of all pawns, including those that get another material later.
    void set_outlined(bool outlined);
    /// Returns a skin's material in another colour, with an outline in a darker shade of it.
    std::shared_ptr<Material> tinted(const Material& skin, Color color);

    /// Surface 0 gets the seat's colour. The rest is the same for all seats, except for the sign on the head.
    static std::shared_ptr<Mesh> mesh_of(int seat);
    /// Returns the same mesh with more detail, for close views.
    static std::shared_ptr<Mesh> portrait_of(int seat);
    /// The two parts of that mesh, for a pawn that turns: without the sign on its head, it looks the same from all
    /// sides.
    static std::shared_ptr<Mesh> portrait_body();
    static std::shared_ptr<Mesh> portrait_sign_of(int seat);

private:
    struct Outline {
        std::shared_ptr<Material> of, pass;
    };
    /// Removes the material's next pass, which is the outline, whenever outlines are hidden.
    void _manage_outline(const std::shared_ptr<Material>& material);

    std::array<std::shared_ptr<Material>, BoardConfig::PLAYER_COUNT> _materials;
    std::vector<std::shared_ptr<Material>> _tinted;
    std::vector<Outline> _outlines;
    bool _is_outlined = true;
};
