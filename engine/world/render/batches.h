#pragma once
#include "engine/gpu/device.h"
#include "engine/gpu/uniform_buffer.h"
#include "engine/world/render/draw_list.h"
#include "engine/world/render/mesh_drawable.h"
#include "engine/world/render/surface_program.h"

/// Draw calls, each for all equal items that follow one another. Add all items of a frame, call `send` once, then draw
/// the parts.
class Batches {
public:
    void clear();
    /// Uses the coarsest version of the mesh whose error is at most `tolerance`, in world units.
    void add(const DrawItem& item, unsigned variant, float tolerance);
    /// Ends the current part, which consists of all items since the previous one, and returns its number.
    int end_part();
    void send();
    /// Calls `use` at each change of material, to set up the program.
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
    std::vector<std::size_t> _ends; ///< for each part, the index after its last batch
    std::vector<CopyBlock> _copies;
    UniformBuffer _buffer;
};
