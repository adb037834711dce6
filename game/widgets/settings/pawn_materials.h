#pragma once
#include <memory>
#include <vector>

class Material;

/// The materials that all pawns share. Provided by whoever makes the pawns.
class PawnMaterials {
public:
    virtual std::vector<std::shared_ptr<Material>> pawn_materials() = 0;
    /// Whether pawns have an outline, also those that get another material later.
    virtual void set_outlined(bool outlined) = 0;

protected:
    ~PawnMaterials() = default;
};
