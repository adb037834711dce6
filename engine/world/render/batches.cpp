/*
 * Joins neighbouring items with the same mesh version, range, material, variant and mirroring into
 * instanced draw calls. `add` extends the last batch or opens another and stores one block per
 * item, `end_part` closes a group, `send` uploads all blocks at once and `draw` replays one group.
 * Items keep their order, so the caller's sorting decides how many batches arise.
 */
#include "engine/world/render/batches.h"

/// A block must start at a multiple of 256 bytes, which is the size of four copies.
static constexpr std::size_t COPIES_APART = 256 / sizeof(CopyBlock);

void Batches::clear()
{
    _batches.clear();
    _ends.clear();
    _copies.clear();
}

static float _largest_scale(const Mat4& place)
{
    return std::max({glm::length(Vec3(place[0])), glm::length(Vec3(place[1])), glm::length(Vec3(place[2]))});
}

static int _level_for(const Mesh& mesh, float tolerance)
{
    int level = int(mesh.levels().size()) - 1;
    while (level > 0 && mesh.levels()[std::size_t(level)].error > tolerance)
        level--;
    return level;
}

void Batches::add(const DrawItem& item, unsigned variant, float tolerance)
{
    // Errors are in mesh units, so the tolerance is divided by the largest scale: 0.01 at a scale
    // of 2 allows 0.005.
    auto& level =
        drawable_level(*item.mesh, _level_for(*item.mesh, tolerance / std::max(_largest_scale(item.place), 1e-6f)));
    // For surface -1, the range starts at the first part and its count is stretched to the end of
    // the last.
    Mesh::Drawable::Part range = level.parts[std::size_t(std::max(item.surface, 0))];
    if (item.surface < 0)
        range.count = level.parts.back().first + level.parts.back().count;
    if (range.count == 0)
        return;
    const bool is_mirrored = glm::determinant(glm::mat3(item.place)) < 0;
    // A batch must not reach across the end of a part, so only batches of the current part can be
    // extended.
    const std::size_t part_start = _ends.empty() ? 0 : _ends.back();
    Batch* last = _batches.size() > part_start ? &_batches.back() : nullptr;
    if (!last || last->level != &level || last->range.first != range.first || last->range.count != range.count
        || last->material != item.material.get() || last->variant != variant || last->is_mirrored != is_mirrored
        || last->copies == MOST_COPIES) {
        // Rounds up to the next allowed start: after 5 copies, the new batch begins at copy 8.
        _copies.resize((_copies.size() + COPIES_APART - 1) / COPIES_APART * COPIES_APART);
        _batches.push_back({&level, range, item.material.get(), variant, is_mirrored, _copies.size(), 0});
        last = &_batches.back();
    }
    last->copies++;
    const Mat4 rows = glm::transpose(item.place);
    _copies.push_back({{rows[0], rows[1], rows[2]}, {item.tint.r, item.tint.g, item.tint.b, item.tint.a}});
}

int Batches::end_part()
{
    _ends.push_back(_batches.size());
    return int(_ends.size()) - 1;
}

void Batches::send()
{
    // Shaders always read a whole block, so there must be enough data after the last batch, too.
    _copies.resize(_copies.size() + MOST_COPIES);
    _buffer.set(std::as_bytes(std::span(_copies)));
}

void Batches::draw(int part, const std::function<void(const Material&, unsigned variant, bool is_mirrored)>& use)
{
    // Null at the start of each part, so `use` is called for its first batch even if the material
    // is the same as before.
    const Batch* before = nullptr;
    for (std::size_t i = part ? _ends[std::size_t(part) - 1] : 0; i < _ends[std::size_t(part)]; i++) {
        const Batch& batch = _batches[i];
        if (!before || before->material != batch.material || before->variant != batch.variant
            || before->is_mirrored != batch.is_mirrored)
            use(*batch.material, batch.variant, batch.is_mirrored);
        _buffer.bind(COPIES_POINT, batch.first_copy * sizeof(CopyBlock), MOST_COPIES * sizeof(CopyBlock));
        batch.level->array.draw_instances(batch.range.first, batch.range.count, batch.copies);
        before = &batch;
    }
}
