/*
 * Draws a world into a texture and repeats as little work as possible. `draw` collects a new list,
 * compares it with the last one and finds the part that has changed. `_plan` sorts the visible
 * items into a solid and a transparent part, after which the copies are uploaded, the shadows
 * drawn, then the scene, and finally the effects. Each step passes its result on through
 * `_result`, and `_changed` limits clearing and drawing, so everything outside it must still be
 * valid from the previous frame.
 */
#include "engine/world/render/renderer.h"
#include "engine/scene/tree.h"
#include "engine/world/render/changed_part.h"
#include "engine/world/render/surface_lines.h"

// Returns true if there is a new picture, and false if the GPU is off or the last result still
// holds.
bool WorldRenderer::draw(const WorldView& world, const Camera& eye, const Picture& picture)
{
    if (!gpu::is_on())
        return false;
    DrawList list = DrawList::of(world, eye, picture.size.x / picture.size.y);
    // The old pixels can be kept only if they exist in the same graphics context and neither the
    // picture's settings nor any material has changed since.
    const bool continues =
        _result && _context == gpu::generation() && picture == _picture && Material::revision() == _materials;
    if (continues && list == _list)
        return false;
    // With 800 x 600 and a scale of 0.5, the scene is drawn at 400 x 300. At least one pixel
    // remains in each direction.
    const glm::ivec2 size = glm::max(glm::ivec2(glm::round(picture.size * picture.quality.scale)), glm::ivec2(1));
    const Rect whole{{}, size};
    // Needs the old list as well as the new one, so it must come before `_list` is replaced.
    _changed = continues ? changed_part(_list, list, size).value_or(whole) : whole;
    _list = std::move(list);
    _picture = picture;
    _context = gpu::generation();
    _materials = Material::revision();

    // The number of samples is given at construction, so another setting needs a new target.
    if (!_scene || _scene->options().samples != picture.quality.msaa)
        _scene =
            std::make_unique<RenderTarget>(size, TargetOptions{.samples = picture.quality.msaa, .has_depth = true});
    _scene->resize(size);

    _batches.clear();
    _frame = {};
    // Fills `_batches` and `_frame` and may still enlarge `_changed`. The upload has to follow,
    // since both the shadows and the scene draw from the same buffer.
    _plan();
    _batches.send();
    _shadows.draw(_batches);

    _draw_scene();
    _result = _scene.get();
    Rect changed = _changed;
    if (_frame.glow_from > 0) {
        auto& glowing = _next_step(_glowing);
        // Glow spreads beyond the changed part, so the smoothing after it gets the larger
        // rectangle.
        changed =
            _finish.add_glow(_result->texture(), glowing, changed, _list.environment.glow_strength, _frame.dither);
        _result = &glowing;
    }
    if (picture.quality.fxaa) {
        auto& smooth = _next_step(_smooth);
        Finish::smooth_edges(_result->texture(), smooth, changed);
        _result = &smooth;
    }
    return true;
}

RenderTarget& WorldRenderer::_next_step(std::unique_ptr<RenderTarget>& target) const
{
    if (!target)
        target = std::make_unique<RenderTarget>(_scene->size());
    target->resize(_scene->size());
    return *target;
}

void WorldRenderer::_draw_scene()
{
    gpu::draw_to(_scene.get());
    const auto& settings = _list.environment;
    // Clears only the changed part, as the rest keeps the pixels of earlier frames.
    gpu::clear(_picture.is_transparent ? Color{0, 0, 0, 0} : settings.background, _changed);
    _frame_buffer.set_block(_frame);
    _frame_buffer.bind(FRAME_POINT, 0, sizeof _frame);
    _draw_items(_solid_part);
    // The sky comes before the transparent things, which have to be blended over it.
    if (settings.has_sky && !_picture.is_transparent)
        Sky::shared().draw(_list, _changed);
    _draw_items(_transparent_part);
    _scene->finish(_changed);
}

// Order of drawing ----------------------------------------------------------------------------------------------------

static bool _is_transparent(const DrawItem& item)
{
    // Things seen through walls count as transparent even if opaque, because they must be drawn
    // after the solid ones that would cover them.
    const Look& look = item.material->look();
    return look.is_transparent() || look.is_seen_through_walls || item.tint.a < 1 || look.color.a < 1;
}

/// `lights` are the flags that all lit surfaces share.
static unsigned _variant(const Material& material, unsigned lights)
{
    const Look& look = material.look();
    unsigned variant = 0;
    if (look.texture || material.shader())
        variant |= SurfaceProgram::TEXTURED;
    if (look.transparency == Transparency::CUT_OUT)
        variant |= SurfaceProgram::CUT_OUT;
    // Unlit surfaces leave out the light flags, so their variant does not change with the lights
    // in the world.
    if (look.shading == Shading::UNSHADED)
        return variant | SurfaceProgram::UNSHADED;
    if (look.shading == Shading::TOON)
        variant |= SurfaceProgram::TOON;
    return variant | lights;
}

/// True if any part of the box may be in the picture.
static bool _is_seen(const Bounds& box, const Mat4& to_clip)
{
    // Counts the corners beyond the left, right, bottom, top and near planes. A box is left out
    // only if all 8 are beyond the same one, so some boxes near a corner of the view are kept
    // needlessly, but none that is visible gets lost. Comparing with w instead of dividing by it
    // also works for corners behind the eye.
    int outside[5] = {};
    for (int i = 0; i < 8; i++) {
        const Vec3 corner(i & 1 ? box.to.x : box.from.x, i & 2 ? box.to.y : box.from.y, i & 4 ? box.to.z : box.from.z);
        const Vec4 clip = to_clip * Vec4(corner, 1);
        outside[0] += clip.x < -clip.w;
        outside[1] += clip.x > clip.w;
        outside[2] += clip.y < -clip.w;
        outside[3] += clip.y > clip.w;
        outside[4] += clip.z < -clip.w;
    }
    return std::ranges::none_of(outside, [](int count) { return count == 8; });
}

/// Returns the matrix that makes `part` fill a picture of that many pixels.
static Mat4 _zoom_to(const Rect& part, Vec2 size)
{
    // For a part from 200 to 400 in a width of 800, the scale is 4 and the middle -0.25. The left
    // edge, at -0.5, goes to -0.5 * 4 + 1 = -1 and the right edge, at 0, to 1. Pixels count
    // downwards, hence the flipped y.
    const Vec2 scale = size / part.size;
    const Vec2 middle = (part.center() / size * 2.f - 1.f) * Vec2(1, -1);
    Mat4 look(1);
    look[0][0] = scale.x;
    look[1][1] = scale.y;
    look[3] = Vec4(-middle * scale, 0, 1);
    return look;
}

void WorldRenderer::_plan()
{
    // World units per pixel; in a perspective view, at a distance of 1.
    const float units_per_pixel = 2 / (_list.projection[1][1] * float(_scene->size().y));
    // Must come before `to_changed` and `lights`, which depend on the part to draw and on
    // `split_count`.
    if (_shadows.plan(_list, units_per_pixel, _batches, _frame))
        _changed = {{}, _scene->size()};
    const Mat4 to_changed = _zoom_to(_changed.grown(OUTLINE), _scene->size()) * _list.projection;
    _describe_frame();
    const unsigned lights = (_frame.split_count > 0 ? SurfaceProgram::SHADED : 0u)
        | (_frame.split_count > 1 ? SurfaceProgram::SPLIT : 0u)
        | (_list.lamps.size() > 2 ? SurfaceProgram::MANY_LAMPS : 0u);

    struct Placed {
        const DrawItem* item;
        const DrawItem* first; ///< the first item with the same mesh and material; they are drawn together
        float distance;
        float size;
    };
    std::map<std::tuple<const Mesh*, const Material*, int>, const DrawItem*> kinds;
    std::vector<Placed> solid;
    std::vector<Placed> transparent;
    for (const auto& item : _list.items) {
        const Mat4 seen_from = _list.view * item.place;
        // Items outside the changed part are skipped: their pixels are still there from before.
        // The margin keeps those whose outline reaches into it.
        if (!_is_seen(item.mesh->bounds(), to_changed * seen_from))
            continue;
        // Keeps the first item of each kind. These pointers all lead into `_list.items`, so
        // comparing them gives the order in the list, which is the same in each run.
        const auto kind = kinds.try_emplace({item.mesh.get(), item.material.get(), item.surface}, &item).first;
        // The camera looks along its negative z axis, so the distance in front of it is -z.
        const float distance = -(seen_from * Vec4(item.mesh->bounds().center(), 1)).z;
        (_is_transparent(item) ? transparent : solid)
            .push_back({&item, kind->second, distance, glm::length(item.mesh->bounds().moved(item.place).size())});
    }
    // Draw small things first: they hide parts of the large ones, which then need not be lit. If two are equally near,
    // the last one is visible, so the order must not depend on memory addresses.
    std::ranges::sort(
        solid, {}, [](const Placed& placed) { return std::tuple(placed.size, placed.first, placed.item); });
    // Lower priorities come first, then farther things before nearer ones, so that each is blended
    // over what lies behind it. Equal ones keep the order of the list.
    std::ranges::sort(transparent, {}, [](const Placed& placed) {
        return std::tuple(placed.item->material->look().priority, -placed.distance, placed.item);
    });
    const auto plan = [&](const std::vector<Placed>& all) {
        for (const auto& [item, first, distance, size] : all) {
            const float nearest = distance - glm::length(item->mesh->bounds().size()) / 2;
            const float pixel = units_per_pixel * (_list.is_perspective() ? std::max(nearest, 0.05f) : 1);
            // Allows an error of half a pixel. With 0.002 units per pixel at a distance of 1, a
            // pixel covers 0.02 units at a distance of 10, so the tolerance is 0.01.
            _batches.add(*item, _variant(*item->material, lights), pixel * 0.5f);
        }
        return _batches.end_part();
    };
    _solid_part = plan(solid);
    _transparent_part = plan(transparent);
}

void WorldRenderer::_describe_frame()
{
    const auto& settings = _list.environment;
    const Mat4 back = glm::inverse(_list.view);
    _frame.to_clip = _list.projection * _list.view;
    // In a perspective view, w is 1 and this is the position of the eye. In a parallel view, w is
    // 0 and it is the direction towards the viewer, which is the same everywhere.
    _frame.eye = _list.is_perspective() ? back[3] : Vec4(glm::normalize(Vec3(back[2])), 0);
    _frame.to_sun_direction = Vec4(_list.to_sun, 0);
    if (_list.sun)
        _frame.sun_color = Vec4(to_light(_list.sun->color, _list.sun->energy), 0);
    if (settings.has_sky_light) {
        _frame.ambient[0] = Vec4(to_light(settings.sky_top, settings.ambient_energy), 0);
        _frame.ambient[1] = Vec4(to_light(settings.sky_horizon, settings.ambient_energy), 0);
        _frame.ambient[2] = Vec4(to_light(settings.ground, settings.ambient_energy), 0);
    } else
        // A little less light from below makes round things look round.
        for (int i = 0; i < 3; i++)
            _frame.ambient[i] = Vec4(to_light(settings.ambient, settings.ambient_energy * (1.1f - 0.2f * float(i))), 0);
    _frame.exposure = settings.exposure;
    // A transparent background needs the opacity for itself.
    _frame.glow_from = settings.has_glow && !_picture.is_transparent ? settings.glow_threshold : 0;
    // One step of an 8-bit color channel.
    _frame.dither = _picture.quality.debanding ? 1 / 255.f : 0;
    // Starts again every 1000 seconds, because a float that kept growing would get too coarse for
    // smooth motion.
    _frame.time = Tree::exists() ? float(Tree::current().clock().milliseconds() % 1'000'000) / 1000 : 0;

    constexpr std::size_t MOST_LAMPS = 8;
    std::vector<LitLamp> lamps = _list.lamps;
    const Vec3 eye(back[3]);
    // Sorts by the distance to the edge of each lamp's light: one 10 away with a range of 8 counts
    // as 2 and precedes one 5 away with a range of 1, which counts as 4. Lamps after the eighth
    // are dropped.
    std::ranges::sort(
        lamps, {}, [&](const LitLamp& lamp) { return glm::length(lamp.position - eye) - lamp.light.range; });
    lamps.resize(std::min(lamps.size(), MOST_LAMPS));
    for (std::size_t i = 0; i < lamps.size(); i++) {
        // Two vectors per lamp: position and inverse range, then color. The lower limit avoids a
        // division by zero.
        _frame.lamps[i * 2] = Vec4(lamps[i].position, 1 / std::max(lamps[i].light.range, 1e-3f));
        _frame.lamps[i * 2 + 1] = Vec4(to_light(lamps[i].light.color, lamps[i].light.energy), 0);
    }
}

void WorldRenderer::_draw_items(int part)
{
    _batches.draw(part, [&](const Material& material, unsigned variant, bool is_mirrored) {
        const Look& look = material.look();
        Cull cull = look.faces == Faces::BOTH ? Cull::NONE : look.faces == Faces::BACK ? Cull::FRONT : Cull::BACK;
        // Mirroring reverses the order in which the corners of a triangle appear, so front and
        // back change places.
        if (is_mirrored && cull != Cull::NONE)
            cull = cull == Cull::BACK ? Cull::FRONT : Cull::BACK;
        // Transparent surfaces are tested against depth but don't write it, or they would hide
        // others drawn after them.
        gpu::apply({.blend = part == _transparent_part ? Blend::OVER : Blend::NONE,
            .cull = cull,
            .tests_depth = !look.is_seen_through_walls,
            .writes_depth = !look.is_transparent() && !look.is_seen_through_walls,
            .scissor = _changed});
        auto& program = SurfaceProgram::of(material, variant);
        program.use(material);
        // Glow is stored as missing opacity, which the transparent part needs for blending, so
        // only solid surfaces can shine.
        Shader::put(program.glows, part == _solid_part && _frame.glow_from > 0 ? 1.f : 0.f);
        _shadows.bind(program);
    });
}
