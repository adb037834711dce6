#pragma once
#include "engine/world/meshes/mesh_builder.h"

/// A simple shape that toys are built from. Records refer to it by a word such as "ball".
struct ToyForm {
    /// The arguments for drawing the shape.
    struct Stroke {
        MeshBuilder& b; ///< already at the place of the shape
        const Mat4& place;
        std::span<const float> numbers;
        float crease;
        int seat; ///< -1 for none
    };

    std::size_t least, most; ///< how many numbers the shape takes
    int radius; ///< index of the number that is the radius; -1 for none
    void (*build)(const Stroke&);

    /// Returns null if there is no such word.
    static const ToyForm* find(std::string_view word);
    /// Returns the default number of corners. Small shapes need few.
    int corners_for(std::span<const float> numbers) const;
};
