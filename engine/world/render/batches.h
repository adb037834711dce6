#pragma once
#include "engine/gpu/device.h"
#include "engine/gpu/uniform_buffer.h"
#include "engine/world/render/draw_list.h"
#include "engine/world/render/mesh_drawable.h"
#include "engine/world/render/surface_program.h"

/// Draw calls, each for as many equal things as follow each other. Collect all of a frame, send once, draw in parts.
class Batches {
public:
    void clear();
    /// The mesh is taken in the coarsest version that strays no more than `tolerance`, in the world's units.
    void add(const DrawItem& item, unsigned variant, float tolerance);
    /// What was added until now is one part; gives its number.
    int end_part();
    void send();
    /// `use` is told of each change of material: it sets the program up.
    void draw(int part, const std::function<void(const Material&, unsigned variant, bool is_mirrored)>& use);

private:
    struct Batch {
        Mesh::Drawable::Level* level;
        Mesh::Drawable::Part range;
        const Material* material;
        unsigned variant;
        bool is_mirrored;
        std::size_t first_copy;
        int copies;
    };
    std::vector<Batch> _batches;
    std::vector<std::size_t> _ends;
    std::vector<CopyBlock> _copies;
    UniformBuffer _buffer;
};
