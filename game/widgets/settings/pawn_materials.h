#pragma once
#include <memory>
#include <vector>

class Material;

/// The materials that all pawns share, and the one that outlines them. Provided by whoever makes the pawns.
class PawnMaterials {
public:
    virtual std::vector<std::shared_ptr<Material>> pawn_materials() = 0;
    virtual std::shared_ptr<Material> outline_material() = 0;

protected:
    ~PawnMaterials() = default;
};
