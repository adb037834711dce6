#pragma once
#include "engine/scene/node.h"
#include "engine/world/meshes/mesh.h"
#include "game/ludo/rules/board_config.h"

/// What pawns are made of: one material for each seat, and one for each colour that a skin is worn in, shared by all
/// that wear it.
class PawnLooks : public Node {
public:
    static constexpr float OUTLINE_WIDTH = 0.006f;
    static constexpr std::array<std::string_view, BoardConfig::PLAYER_COUNT> SCENES{"scenes/pawns/sm_ludo_pawn_blue",
        "scenes/pawns/sm_ludo_pawn_green", "scenes/pawns/sm_ludo_pawn_red", "scenes/pawns/sm_ludo_pawn_yellow"};

    PawnLooks();

    const std::shared_ptr<Material>& material(int seat) const { return _materials[std::size_t(seat)]; }
    /// Whether pawns have an outline, also those that get another material later.
    void set_outlined(bool outlined);
    /// A skin's material in another colour, its outline a darker shade of that.
    std::shared_ptr<Material> tinted(const Material& skin, Color color);

    /// Surface 0 takes the seat's colour; the rest is the same for all but the sign on the head.
    static std::shared_ptr<Mesh> mesh_of(int seat);
    /// The same, round also from near by.
    static std::shared_ptr<Mesh> portrait_of(int seat);
    /// Its two parts, for a pawn that turns: without the sign on its head it looks alike from all sides.
    static std::shared_ptr<Mesh> portrait_body();
    static std::shared_ptr<Mesh> portrait_sign_of(int seat);

private:
    struct Outline {
        std::shared_ptr<Material> of, pass;
    };
    /// From now on the material has its next pass only while pawns are outlined.
    void _manage_outline(const std::shared_ptr<Material>& material);

    std::array<std::shared_ptr<Material>, BoardConfig::PLAYER_COUNT> _materials;
    std::vector<std::shared_ptr<Material>> _tinted;
    std::vector<Outline> _outlines;
    bool _is_outlined = true;
};
