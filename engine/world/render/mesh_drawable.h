#pragma once
#include "engine/gpu/vertex_array.h"
#include "engine/world/meshes/mesh.h"

/// A mesh as it is stored on the GPU.
struct Mesh::Drawable {
    /// The range of one surface in the index buffer.
    struct Part {
        int first = 0;
        int count = 0;
    };
    /// All surfaces of one version, one after another.
    struct Level {
        explicit Level(const VertexLayout& layout) : array(layout) { }
        VertexArray array;
        std::vector<Part> parts;
    };
    std::vector<std::unique_ptr<Level>> levels; ///< null until they are needed
};

/// Returns that version, which is uploaded when it is first needed.
Mesh::Drawable::Level& drawable_level(const Mesh& mesh, int level);
