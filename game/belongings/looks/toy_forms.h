#pragma once
#include "engine/world/meshes/mesh_builder.h"

/// One of the simple shapes that toys are made of, by its word: "ball".
struct ToyForm {
    /// What it is drawn by.
    struct Stroke {
        MeshBuilder& b; ///< at its place
        const Mat4& place;
        std::span<const float> numbers;
        float crease;
        int seat; ///< -1 for none
    };

    std::size_t least, most; ///< numbers that it takes
    int radius; ///< which of them tells how round it is; -1 for none
    void (*build)(const Stroke&);

    /// Nothing when there is no such word.
    static const ToyForm* find(std::string_view word);
    /// How many corners it has unless told otherwise: small things need few.
    int corners_for(std::span<const float> numbers) const;
};
