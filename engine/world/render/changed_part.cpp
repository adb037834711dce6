/*
 * Finds the rectangle of the picture that has to be drawn again when one draw list replaces
 * another. Differences that affect everything, such as the camera, lights or environment, give up
 * at once. Otherwise items are compared pairwise by index, and the corners of each changed one,
 * and of its shadow, are projected to pixels and enclosed.
 */
#include "engine/world/render/changed_part.h"
#include "engine/world/meshes/surface_shader.h"

static bool _differs_elsewhere(const DrawList& a, const DrawList& b)
{
    return a.items.size() != b.items.size() || a.lamps != b.lamps || a.sun != b.sun || a.to_sun != b.to_sun
        || a.environment != b.environment || a.view != b.view || a.projection != b.projection;
}

static bool _runs_with_time(const DrawItem& item)
{
    const auto& shader = item.material->shader();
    return shader && shader->uses_time();
}

static float _lowest(const DrawList& list)
{
    float lowest = 0;
    for (const auto& item : list.items)
        lowest = std::min(lowest, item.mesh->bounds().moved(item.place).from.y);
    return lowest;
}

std::optional<Rect> changed_part(const DrawList& before, const DrawList& now, Vec2 size)
{
    if (_differs_elsewhere(before, now))
        return {};
    const Mat4 to_clip = now.projection * now.view;
    // Both lists count, because an old shadow has to be erased as well as a new one drawn. The
    // result is never above 0.
    const float lowest = std::min(_lowest(before), _lowest(now));
    const bool has_shadows = now.sun && now.sun->shadows != Shadows::OFF;
    Vec2 from = size;
    Vec2 to(0);
    bool is_anywhere = has_shadows && now.to_sun.y < 0.2f; // long shadows
    const auto add = [&](const Bounds& box) {
        for (int i = 0; i < 8; i++) {
            const Vec3 corner(
                i & 1 ? box.to.x : box.from.x, i & 2 ? box.to.y : box.from.y, i & 4 ? box.to.z : box.from.z);
            const Vec4 clip = to_clip * Vec4(corner, 1);
            // Corners close to the eye or behind it have no usable pixel position, so the whole
            // picture is taken instead.
            is_anywhere |= clip.w < 0.05f;
            const Vec2 pixel = (Vec2(clip.x, -clip.y) / clip.w * 0.5f + 0.5f) * size;
            from = glm::min(from, pixel);
            to = glm::max(to, pixel);
        }
    };
    for (std::size_t i = 0; i < now.items.size() && !is_anywhere; i++) {
        if (before.items[i] == now.items[i] && !_runs_with_time(now.items[i]))
            continue;
        for (const DrawItem* item : {&before.items[i], &now.items[i]}) {
            const Bounds box = item->mesh->bounds().moved(item->place);
            add(box);
            // Slides the box away from the sun until its top is at the lowest point. With `to_sun`
            // (0.6, 0.8, 0), a top at 4 and a lowest point of 0, the shift is (-3, -4, 0). The
            // rectangle around both boxes also covers the shadow between them.
            const Vec3 fall = now.to_sun * ((lowest - box.to.y) / now.to_sun.y);
            if (has_shadows && item->casts_shadow)
                add({box.from + fall, box.to + fall});
        }
    }
    if (is_anywhere)
        return {};
    from = glm::clamp(glm::floor(from) - OUTLINE, Vec2(0), size);
    to = glm::clamp(glm::ceil(to) + OUTLINE, from, size);
    return Rect{from, to - from};
}
