#include "engine/world/render/shadow_maps.h"

/// The side of the square that holds the maps, in pixels: one map fills it, four take a quarter each. Next to it is a
/// coarse copy of the square, whose side is a quarter as long.
static constexpr int SIDE = 1536;
static constexpr std::size_t FRAMES_APART = 768;
static_assert(sizeof(FrameBlock) <= FRAMES_APART);

/// Transparent surfaces cast no shadow, and neither do those that are visible through walls.
static bool _is_solid(const Material& material)
{
    const Look& look = material.look();
    return !look.is_transparent() && !look.is_seen_through_walls;
}

void ShadowMaps::_invalidate()
{
    for (Map& map : _maps)
        map.size = 0;
}

void ShadowMaps::_turn_to_sun(const DrawList& list)
{
    if (list.to_sun == _sun)
        return;
    _sun = list.to_sun;
    const Vec3 right = glm::normalize(glm::cross(std::abs(_sun.y) < 0.99f ? UP : Vec3(0, 0, -1), _sun));
    _to_sun = glm::transpose(Mat4(glm::mat3(right, glm::cross(_sun, right), _sun)));
    _invalidate();
}

std::vector<ShadowMaps::Caster> ShadowMaps::_find_casters(const DrawList& list) const
{
    std::vector<Caster> casters;
    for (const auto& item : list.items)
        if (item.casts_shadow && item.tint.a > 0.5f && _is_solid(*item.material))
            casters.push_back({&item, item.mesh->bounds().moved(_to_sun * item.place)});
    return casters;
}

static Rect _flat(const Bounds& box)
{
    return {Vec2(box.from), Vec2(box.to - box.from)};
}

/// Returns the area that the camera sees between two distances, as seen from the sun.
static Rect _slice(const DrawList& list, const Mat4& to_sun, float from, float to)
{
    const Mat4 back = to_sun * glm::inverse(list.view);
    Bounds bounds;
    for (const float depth : {from, to})
        for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)}) {
            const float reach = list.is_perspective() ? depth : 1;
            bounds.add(Vec3(back
                * Vec4(corner.x * reach / list.projection[0][0], corner.y * reach / list.projection[1][1], -depth, 1)));
        }
    return _flat(bounds);
}

std::vector<Rect> ShadowMaps::_split(
    const DrawList& list, const std::vector<Caster>& casters, float units_per_pixel) const
{
    Bounds all;
    Bounds ahead; // in front of the camera
    for (const auto& [item, bounds] : casters) {
        all.add(bounds);
        ahead.add(item->mesh->bounds().moved(list.view * item->place));
    }
    const float start = std::max(0.05f, -ahead.to.z);
    const float end = std::min(std::max(start, -ahead.from.z), start + list.sun->shadow_distance);
    const auto part = [&](float from, float to) {
        return _flat(all).intersection(_slice(list, _to_sun, std::lerp(start, end, from), std::lerp(start, end, to)));
    };
    const Rect whole = part(0, 1);
    const float pixel = units_per_pixel * (list.is_perspective() ? start : 1);
    // Edges are blurred over eight texels of a map. Up to three pixels per texel, four maps would make no visible
    // difference.
    const bool is_fine_enough = std::max(whole.size.x, whole.size.y) < 3 * pixel * float(SIDE);
    if (list.sun->shadows == Shadows::ONE_MAP || is_fine_enough)
        return {whole};
    return {part(0, 0.08f), part(0.08f, 0.25f), part(0.25f, 0.55f), part(0.55f, 1)};
}

static bool _holds(const Rect& whole, const Rect& part)
{
    return glm::min(whole.position, part.position) == whole.position
        && glm::max(whole.end(), part.end()) == whole.end();
}

/// Leaves the map where it is as long as possible. Returns true if it had to move.
bool ShadowMaps::_cover(Map& map, const Rect& needed) const
{
    constexpr float ROOM = 1.15f;
    const float size = std::max({needed.size.x, needed.size.y, 0.05f});
    const Rect covered = {map.center - map.size / 2, Vec2(map.size)};
    if (map.size > 0 && map.size < size * 1.5f && _holds(covered, needed.grown(size * 0.05f)))
        return false;
    // Change size and position in steps, so that the shadows' edges don't crawl when the map moves.
    map.size = std::exp2(std::ceil(std::log2(size * ROOM) * 8) / 8);
    const float step = map.size / 32;
    map.center = glm::round(needed.center() / step) * step;
    return true;
}

/// Keeps the range of depths that contains all casters as long as possible.
void ShadowMaps::_fit_depths(const std::vector<Caster>& casters)
{
    Bounds all;
    for (const auto& caster : casters)
        all.add(caster.bounds);
    const float depth = std::max(all.to.z - all.from.z, 0.1f);
    if (all.from.z >= _farthest && all.to.z <= _nearest && _nearest - _farthest <= 4 * depth)
        return;
    _nearest = all.to.z + depth * 0.5f;
    _farthest = all.from.z - depth * 0.1f;
    _invalidate();
}

bool ShadowMaps::_plan_map(Map& map, const Rect& needed, const std::vector<Caster>& casters, Batches& batches) const
{
    const bool has_moved = _cover(map, needed);
    const Rect covered = {map.center - map.size / 2, Vec2(map.size)};
    std::vector<DrawItem> within;
    for (const auto& [item, bounds] : casters)
        if (!covered.intersection(_flat(bounds)).is_empty())
            within.push_back(*item);
    map.part = -1;
    if (!has_moved && within == map.drawn)
        return false;
    for (const float texels : {1.f, 3.f}) {
        for (const auto& item : within)
            batches.add(item, SurfaceProgram::DEPTH, texels * map.size / float(_side));
        map.part = batches.end_part() - (texels > 1);
    }
    map.drawn = std::move(within);
    return has_moved;
}

bool ShadowMaps::plan(const DrawList& list, float units_per_pixel, Batches& batches, FrameBlock& frame)
{
    _count = 0;
    if (!list.sun || list.sun->shadows == Shadows::OFF)
        return false;
    if (std::exchange(_context, gpu::generation()) != gpu::generation())
        _invalidate();
    _turn_to_sun(list);
    const auto casters = _find_casters(list);
    if (casters.empty())
        return false;
    if (!_target)
        _target =
            std::make_unique<RenderTarget>(glm::ivec2(SIDE * 5 / 4, SIDE), TargetOptions{.format = PixelFormat::DEPTH});
    _fit_depths(casters);
    const auto splits = _split(list, casters, units_per_pixel);
    const int side = splits.size() > 1 ? SIDE / 2 : SIDE;
    if (std::exchange(_side, side) != side)
        _invalidate();
    bool has_moved = false;
    for (const Rect& needed : splits)
        has_moved |= _plan_map(_maps[std::size_t(_count++)], needed, casters, batches);
    _describe(frame, *list.sun);
    return has_moved;
}

void ShadowMaps::_describe(FrameBlock& frame, const Sun::Light& light) const
{
    constexpr Vec4 HOLDS_NOTHING(0, 0, 2, 2);
    for (int i = 0; i < 4; i++) {
        const Map& map = _maps[std::size_t(i)];
        frame.splits[i] = i < _count ? Vec4(Vec2(1 / map.size), 0.5f - map.center / map.size) : HOLDS_NOTHING;
    }
    const float range = _nearest - _farthest;
    Mat4 to_depth(1);
    to_depth[2][2] = -1 / range;
    to_depth[3][2] = _nearest / range;
    frame.to_sun = to_depth * _to_sun;
    frame.split_count = float(_count);
    frame.map_width = float(_side) / float(_target->size().x);
    frame.map_height = float(_side) / float(_target->size().y);
    // Three samples that are two texels apart cover all texels between them.
    frame.shadow_step = 2 * std::clamp(light.shadow_softness, 0.f, 1.f) / float(_side);
    frame.shadow_lift = 1.5f / float(_side) / range;
    frame.shadow_tilt = 1 / range;
    frame.split_reach = 0.5f - 5.f / float(_side);
    // This is narrower than the margin that `_cover` leaves, so the next map contains the whole band.
    constexpr float BLENDED_SHARE = 0.025f;
    frame.split_fading = light.blends_splits ? 1 / BLENDED_SHARE : 1e6f;
}

void ShadowMaps::bind(const SurfaceProgram& program) const
{
    if (program.shadow_unit >= 0)
        _target->texture()->bind(program.shadow_unit);
}

static void _draw(Batches& batches, int part, const Rect& place)
{
    gpu::clear_depth(place);
    batches.draw(part, [](const Material& material, unsigned variant, bool) {
        gpu::apply({.blend = Blend::NONE,
            .tests_depth = true,
            .writes_depth = true,
            .writes_color = false,
            .depth_slope = 1.5f,
            .depth_offset = 2});
        SurfaceProgram::of(material, variant).use(material);
    });
}

void ShadowMaps::draw(Batches& batches)
{
    bool has_work = false;
    std::vector<std::byte> frames(FRAMES_APART * 4);
    for (int i = 0; i < _count; i++) {
        const Map& map = _maps[std::size_t(i)];
        has_work |= map.part >= 0;
        // The map's area fills the target. Near is −1 and far is 1.
        Mat4 fit(1);
        fit[0][0] = fit[1][1] = 2 / map.size;
        fit[2][2] = -2 / (_nearest - _farthest);
        fit[3] = Vec4(map.center * (-2 / map.size), 2 * _nearest / (_nearest - _farthest) - 1, 1);
        const Mat4 to_clip = fit * _to_sun;
        std::memcpy(&frames[std::size_t(i) * FRAMES_APART], &to_clip, sizeof to_clip);
    }
    if (!has_work)
        return;
    _frames.set(frames);
    gpu::draw_to(_target.get());
    for (int i = 0; i < _count; i++) {
        const int part = _maps[std::size_t(i)].part;
        if (part < 0)
            continue;
        _frames.bind(FRAME_POINT, std::size_t(i) * FRAMES_APART, sizeof(FrameBlock));
        const Rect fine{Vec2(i & 1, i >> 1) * float(_side), Vec2(_side)};
        const Rect coarse{fine.position * 0.25f + Vec2(SIDE, 0), fine.size * 0.25f};
        _draw(batches, part, fine);
        _draw(batches, part + 1, coarse);
    }
}
