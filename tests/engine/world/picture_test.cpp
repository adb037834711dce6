/*
 * Builds small worlds, draws them and checks colours at points given in world units, so the
 * expected values follow from sizes and positions. The fixture looks straight down with an
 * orthographic lens, and at() draws, projects the point and reads one pixel. Unshaded materials
 * make colours exact, while tests of shadows use lit ones and compare points with each other.
 * Another group checks that little is redrawn, by the result of draw() or the number of draw
 * calls, and that redrawing in parts gives the same picture as drawing everything.
 */
#include "engine/base/log.h"
#include "engine/gpu/device.h"
#include "engine/scene/tree.h"
#include "engine/world/environment.h"
#include "engine/world/light.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/meshes/surface_shader.h"
#include "engine/world/particles3d.h"
#include "engine/world/sprite3d.h"
#include "engine/world/world_view.h"
#include <gtest/gtest.h>

static const Color RED{1, 0, 0};
static const Color GREEN{0, 1, 0};
static const Color BLUE{0, 0, 1};
static const Color MAGENTA{1, 0, 1};

static std::shared_ptr<Material> _plain(Color color)
{
    // Without shading, a surface shows exactly this colour, whatever the light and its angle.
    return std::make_shared<Material>(Look{.color = color, .shading = Shading::UNSHADED});
}

namespace {

/// A world of 10 × 10 units, seen from above, with 10 pixels per unit.
class WorldPicture : public testing::Test {
protected:
    void SetUp() override
    {
        // OpenGL is needed before anything is drawn, and a failure here ends the test before its
        // body runs.
        ASSERT_TRUE(gpu::start_off_screen());
        view.set_size({100, 100});
        // One sample and no debanding leave plain colours unchanged, so tests can compare them
        // with EXPECT_EQ.
        view.set_quality({.msaa = 1, .debanding = false});
        camera.set_position({0, 20, 0});
        camera.look_at({0, 0, 0});
        // A size of 10 units on 100 pixels gives the 10 pixels per unit. As there is no
        // perspective, a box's height does not shift it in the picture.
        camera.set_lens({.is_orthographic = true, .size = 10});
        environment.set_settings({.has_sky = false, .background = BLUE});
    }
    /// Returns the colour that is seen at a point of the world.
    Color at(float x, float z)
    {
        view.draw();
        // The point is projected at a height of 0. This happens after drawing, and the pixel shown
        // there belongs to the highest thing above the point.
        const Vec2 pixel = camera.project({x, 0, z});
        const Image image = view.read();
        const auto* p = image.at(int(pixel.x), int(pixel.y));
        return {p[0] / 255.f, p[1] / 255.f, p[2] / 255.f, p[3] / 255.f};
    }

    Tree tree;
    WorldView& view = tree.root().add<WorldView>();
    Camera& camera = view.add<Camera>();
    Environment& environment = view.add<Environment>();
};

}

TEST_F(WorldPicture, ShowsMeshesInTheirPlacesWithOverriddenMaterials)
{
    const auto two = mesh([](MeshBuilder& b) {
        // The first surface has index 0 and the second index 1, which is how they are addressed
        // below.
        b.surface("left", _plain(RED))
            .at({-1, 0, 0})
            .box(Vec3(1))
            .surface("right", _plain(GREEN))
            .at({1, 0, 0})
            .box(Vec3(1));
    });
    auto& boxes = view.add<MeshInstance>(two);
    boxes.set_position({0, 0, -2});
    EXPECT_EQ(at(-1, -2), RED);
    EXPECT_EQ(at(1, -2), GREEN);
    EXPECT_EQ(at(-1, 2), BLUE);

    boxes.set_surface_material(1, _plain(MAGENTA));
    EXPECT_EQ(at(1, -2), MAGENTA);
    // A material for the whole mesh wins over the one of a single surface.
    boxes.set_material(_plain(BLUE));
    EXPECT_EQ(at(-1, -2), BLUE);
    boxes.set_material(nullptr);
    // Once both overrides are gone, the materials stored in the mesh itself show again.
    boxes.set_surface_material(1, nullptr);
    EXPECT_EQ(at(1, -2), GREEN);
    EXPECT_EQ(at(-1, -2), RED);

    view.add_child(boxes.duplicate());
    // The copy must have its own visibility, and the boxes' place as well, or nothing green would
    // be left here.
    boxes.hide();
    EXPECT_EQ(at(1, -2), GREEN) << "the copy is still visible";
}

TEST_F(WorldPicture, IsRedrawnOnlyAfterAChange)
{
    auto& box = view.add<MeshInstance>(box_mesh(Vec3(1)), _plain(RED));
    EXPECT_TRUE(view.draw());
    // The result tells whether anything was drawn. A second call without a change must do nothing.
    EXPECT_FALSE(view.draw());
    box.set_position({1, 0, 0});
    EXPECT_TRUE(view.draw());
    // The material is changed here, not the node, and the view has to notice that, too.
    box.material()->set_color(GREEN);
    EXPECT_TRUE(view.draw());
    tree.step(0.02);
    tree.step(0.02);
    EXPECT_GT(tree.idle_time(), 1) << "a still world needs no frames";
    view.set_update(WorldView::Update::ONCE);
    box.hide();
    // ONCE allows a single further drawing and then turns into OFF, so that showing the box again
    // has no effect.
    EXPECT_TRUE(view.draw());
    box.show();
    EXPECT_FALSE(view.draw());
    EXPECT_EQ(view.update(), WorldView::Update::OFF);
}

TEST_F(WorldPicture, TheSunsShadowsFollowMovingMeshes)
{
    auto& sun = view.add<Sun>();
    // The light falls at 45° towards positive x. A wall 2 units high with its side at x = 0.1
    // casts a shadow up to x = 2.1, and from z = -1.5 to 1.5. The points below are chosen
    // accordingly: (1, 0) is inside, (3, 0) beyond and (1, 2.5) beside it.
    sun.set_position({-3, 3, 0});
    sun.look_at({0, 0, 0});
    auto& ground = view.add<MeshInstance>(sheet_mesh({40, 40}), std::make_shared<Material>());
    ground.set_casts_shadow(false);
    auto& wall = view.add<MeshInstance>(box_mesh({0.2f, 2, 3}), std::make_shared<Material>());
    wall.set_position({0, 1, 0});
    for (const Shadows shadows : {Shadows::ONE_MAP, Shadows::FOUR_SPLITS}) {
        sun.set_light({.shadows = shadows});
        // The previous round has left the wall at z = 5.
        wall.set_position({0, 1, 0});
        const Color lit = at(-1, 0);
        EXPECT_EQ(at(3, 0), lit) << "beyond the shadow's end";
        EXPECT_EQ(at(1, 2.5f), lit) << "beside the wall";
        EXPECT_LT(at(1, 0).luminance(), lit.luminance() - 0.1f);
        EXPECT_EQ(at(1, 0), at(1.5f, 1)) << "the whole shadow has the same colour";
        // The wall now spans z from 3.5 to 6.5, so its shadow must have left z = 0. A map that was
        // not renewed would still show it.
        wall.set_position({0, 1, 5});
        EXPECT_EQ(at(1, 0), lit);
    }
    wall.set_position({0, 1, 0});
    sun.set_light({.shadows = Shadows::OFF});
    EXPECT_EQ(at(1, 0), at(-1, 0));
}

/// The edges of shadows are as blurred as their map is coarse, so they change where two maps meet.
TEST_F(WorldPicture, NoLinesAreSeenWhereShadowMapsMeet)
{
    auto& sun = view.add<Sun>();
    sun.set_position({-3, 3, 0});
    sun.look_at({0, 0, 0});
    view.add<MeshInstance>(sheet_mesh({60, 60}), std::make_shared<Material>()).set_casts_shadow(false);
    auto& wall = view.add<MeshInstance>(box_mesh({0.2f, 2, 60}), std::make_shared<Material>());
    wall.set_position({0, 1, 0});
    // The edge of the wall's shadow runs upwards through the picture, which is so fine that it needs four maps.
    view.set_size({60, 3000});
    // The shadow ends at x = 2.1, as the wall's height of 2 adds to its side at 0.1. The camera
    // has the same x, so that the edge runs down the middle of the picture.
    camera.set_position({2.1f, 5, 20});
    camera.look_at({2.1f, 0, 0});
    // Compares each row of pixels with the one above. Along a straight edge they are nearly equal,
    // so a step of more than 4 in the red channel somewhere in the row means that a line crosses
    // the picture there.
    const auto count_lines = [&](bool blends_splits) {
        sun.set_light({.shadows = Shadows::FOUR_SPLITS, .blends_splits = blends_splits});
        view.draw();
        const Image image = view.read();
        int lines = 0;
        for (int y = 1; y < image.height; y++) {
            int strongest = 0;
            for (int x = 0; x < image.width; x++)
                strongest = std::max(strongest, std::abs(image.at(x, y)[0] - image.at(x, y - 1)[0]));
            lines += strongest > 4;
        }
        return lines;
    };
    EXPECT_GE(count_lines(false), 4) << "between the four maps, and where the last one ends";
    EXPECT_EQ(count_lines(true), 0);
}

TEST_F(WorldPicture, ShadowMapsAreReusedWhileOnlyTheCameraMoves)
{
    view.add<Sun>().look_at({1, -2, 0.5f});
    auto& wall = view.add<MeshInstance>(box_mesh({0.2f, 2, 3}), std::make_shared<Material>());
    for (int i = 0; i < 20; i++) {
        wall.set_position({0.17f * float(i), 1, 0});
        // The first drawing takes in the wall's move, shadow maps included. Only then is the
        // counter read, so the second drawing differs by the camera alone. One draw call means
        // that the wall was not drawn into a map again.
        view.draw();
        camera.set_position({0.001f * float(i + 1), 20, 0});
        const auto before = gpu::counters().draw_calls;
        view.draw();
        EXPECT_EQ(gpu::counters().draw_calls - before, 1) << "only the wall is drawn in frame " << i;
    }
}

TEST_F(WorldPicture, OnlyTheChangedPartIsRedrawnIfNothingCastsAShadow)
{
    view.add<Sun>().look_at({1, -2, 0.5f});
    auto& mover = view.add<MeshInstance>(box_mesh(Vec3(1)), _plain(RED));
    auto& still = view.add<MeshInstance>(box_mesh(Vec3(1)), _plain(GREEN));
    still.set_position({-4, 0, 0});
    for (auto* box : {&mover, &still})
        box->set_casts_shadow(false);
    mover.set_position({3, 0, 0});
    view.draw();
    // The red box's old and new places span x from 2.5 to 4.5. The green one ends at -3.5, so it
    // must be left out and a single draw call remains.
    mover.set_position({4, 0, 0});
    const auto before = gpu::counters().draw_calls;
    view.draw();
    EXPECT_EQ(gpu::counters().draw_calls - before, 1);
}

/// Only the changed part is redrawn. The result must be the same as if everything were.
TEST_F(WorldPicture, IsTheSameWhetherDrawnInPartsOrAtOnce)
{
    view.add<Sun>().set_position({-3, 8, 1});
    view.all<Sun>()[0]->look_at({0, 0, 0});
    view.add<MeshInstance>(sheet_mesh({40, 40}), std::make_shared<Material>()).set_casts_shadow(false);
    // The strong emission spreads a glow beyond the sphere, so the part to redraw must be larger
    // than the mesh itself.
    const auto bright = std::make_shared<Material>(Look{.color = RED, .emission = RED, .emission_energy = 3});
    for (const float x : {-2.f, 0.f, 2.f})
        view.add<MeshInstance>(box_mesh(Vec3(1)), std::make_shared<Material>()).set_position({x, 0.5f, 2});
    auto& mover = view.add<MeshInstance>(sphere_mesh(0.5f), bright);
    view.set_size({300, 300});
    camera.set_position({0, 9, 6});
    camera.look_at({0, 0, 0});
    // The default lens replaces the orthographic one from the set-up.
    camera.set_lens({});
    for (ViewQuality quality : {ViewQuality{.msaa = 1}, ViewQuality{.msaa = 4}, ViewQuality{.fxaa = true}})
        for (const bool has_glow : {false, true}) {
            environment.set_settings({.has_glow = has_glow});
            view.set_quality(quality);
            // Each position is drawn on top of the last picture. The final step is short, so the
            // old and new places overlap.
            for (const float x : {-1.f, 0.f, 0.3f}) {
                mover.set_position({x, 0.8f, x});
                view.draw();
            }
            const Image in_parts = view.read();
            // This tiny change makes the quality count as new, so everything is drawn again. The
            // picture keeps its size, as 300 × 1.00001 is still 300 in whole pixels.
            quality.scale += 1e-5f;
            view.set_quality(quality);
            view.draw();
            const Image at_once = view.read();
            int most = 0;
            for (std::size_t i = 0; i < at_once.pixels.size(); i++)
                most = std::max(most, std::abs(int(in_parts.pixels[i]) - int(at_once.pixels[i])));
            EXPECT_LE(most, 1) << quality.msaa << quality.fxaa << has_glow;
        }
}

TEST_F(WorldPicture, TransparentMeshesBlendAndTheBackgroundCanBeTransparent)
{
    view.set_transparent(true);
    auto& far = view.add<MeshInstance>(box_mesh({4, 0.1f, 4}), _plain(RED));
    far.set_position({0, -1, 0});
    auto& near = view.add<MeshInstance>(box_mesh({1, 0.1f, 8}), _plain(GREEN));
    near.set_opacity(0.5f);
    // The green bar lies above the red sheet and covers half of its colour. Both channels are
    // therefore near 0.5 in the middle.
    EXPECT_NEAR(at(0, 0).g, 0.5f, 0.01f);
    EXPECT_NEAR(at(0, 0).r, 0.5f, 0.01f);
    EXPECT_EQ(at(1, 0), RED);
    // The red sheet ends at z = 2, so here the half-transparent bar is alone and alpha stays at
    // 0.5. At (3, 3) there is nothing at all.
    EXPECT_NEAR(at(0, 3).a, 0.5f, 0.01f);
    EXPECT_EQ(at(3, 3).a, 0);
}

TEST_F(WorldPicture, OfTwoMeshesInOnePlaceTheLastIsVisible)
{
    const std::shared_ptr<Material> paints[]{_plain(RED), _plain(GREEN)};
    const auto box = box_mesh(Vec3(1));
    // Both orders are tried. A fixed preference for one of the colours or materials would fail in
    // one of the two rounds.
    for (const std::size_t last : {0, 1}) {
        auto& pair = view.add<Node3D>();
        pair.add<MeshInstance>(box, paints[1 - last]);
        pair.add<MeshInstance>(box, paints[last]);
        EXPECT_EQ(at(0, 0), last == 0 ? RED : GREEN);
        // The pair must not stay in the way of the next one at the same place.
        pair.hide();
    }
}

TEST_F(WorldPicture, OutlinesGrowAroundTheirMesh)
{
    const auto body = _plain(RED);
    view.add<MeshInstance>(box_mesh(Vec3(2)), body);
    EXPECT_EQ(at(1.2f, 0), BLUE);
    // The box ends at 1 and the outline reaches 0.6 further, so 1.2 is outside the box and inside
    // the outline. The middle keeps the body's colour, as the outline does not cover it.
    body->set_next_pass(outline_material(GREEN, 0.6f));
    EXPECT_EQ(at(1.2f, 0), GREEN);
    EXPECT_EQ(at(1.2f, 1.2f), GREEN) << "the outline covers the corners, too";
    EXPECT_EQ(at(0, 0), RED);
    body->set_next_pass(nullptr);
    EXPECT_EQ(at(1.2f, 0), BLUE);
}

TEST_F(WorldPicture, CustomShadersHaveUniformsAndBrokenOnesAreMagenta)
{
    const auto stripes = std::make_shared<SurfaceShader>(
        "stripes", "uniform vec4 stripe; void surface(inout Surface s) { s.color = stripe.rgb; }");
    // A default belongs to the shader and applies until the material sets its own value. A colour
    // can be read back as a Vec4.
    stripes->defaults.set("stripe", RED);
    const auto material = std::make_shared<Material>(stripes, Look{.shading = Shading::UNSHADED});
    EXPECT_EQ(*material->get<Vec4>("stripe"), Vec4(1, 0, 0, 1));
    view.add<MeshInstance>(box_mesh(Vec3(1)), material);
    EXPECT_EQ(at(0, 0), RED);
    material->set("stripe", GREEN);
    EXPECT_EQ(at(0, 0), GREEN);

    std::string heard;
    const LogCapture capture([&](LogLevel, const std::string& line) { heard += line; });
    // The surface has no member of this name, so compiling fails and the mesh shows the error
    // colour.
    const auto broken = std::make_shared<SurfaceShader>("torn_veil", "void surface(inout Surface s) { s.colour = 1; }");
    auto& veil = view.add<MeshInstance>(box_mesh(Vec3(1)), std::make_shared<Material>(broken));
    veil.set_position({3, 0, 0});
    EXPECT_EQ(at(3, 0), MAGENTA);
    EXPECT_NE(heard.find("torn_veil"), std::string::npos);
}

TEST_F(WorldPicture, SpritesAreUprightAndShowTheirFrame)
{
    Image sheet(2, 1);
    sheet.pixels = {255, 0, 0, 255, 0, 255, 0, 255};
    auto& sprite = view.add<Sprite3D>();
    // The sheet has two frames of one pixel, red and green, and frame 1 is the second. With 2
    // units per pixel the sprite reaches 1 unit from its centre, so 0.8 is inside and 1.2 outside.
    // Since it faces the camera, it is seen in full from above.
    sprite.set_picture({.texture = std::make_shared<Texture>(sheet, TextureOptions{.is_smooth = false}),
        .pixel_size = 2,
        .facing = Facing::CAMERA,
        .columns = 2,
        .frame = 1});
    EXPECT_EQ(at(0.8f, 0.8f), GREEN);
    sprite.set_frame(0);
    EXPECT_EQ(at(0.8f, 0.8f), RED);
    EXPECT_EQ(at(1.2f, 0), BLUE);
}

TEST_F(WorldPicture, ParticlesFlyFallAndEnd)
{
    auto& sparks = view.add<Particles3D>(Particles3D::Recipe{.count = 20,
        .lifetime = 0.5f,
        .direction = {1, 0, 0},
        .spread = 0,
        .speed = 4,
        .gravity = Vec3(0),
        .size = 1,
        .colors = {GREEN}});
    int ends = 0;
    sparks.finished.connect([&] { ends++; });
    sparks.start();
    // Without spread or gravity, all 20 particles fly together: 4 units per second for 0.4 seconds
    // is 1.6. With a size of 1 they have left the starting point.
    tree.run_for(0.4);
    EXPECT_EQ(sparks.copies().size(), 20u);
    EXPECT_EQ(at(1.6f, 0), GREEN);
    EXPECT_EQ(at(0, 0), BLUE);
    // That makes 0.6 seconds, past the lifetime of 0.5. The signal must have come exactly once.
    tree.run_for(0.2);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(sparks.is_running());
    EXPECT_EQ(at(1.6f, 0), BLUE);
}

TEST_F(WorldPicture, LooksTheSameAtEveryQuality)
{
    view.add<MeshInstance>(box_mesh(Vec3(4)), _plain(RED));
    for (const ViewQuality quality :
        {ViewQuality{.scale = 0.5f, .msaa = 1}, ViewQuality{.msaa = 4}, ViewQuality{.msaa = 2, .fxaa = true}}) {
        view.set_quality(quality);
        for (const bool has_glow : {false, true}) {
            environment.set_settings({.has_sky = false, .background = BLUE, .has_glow = has_glow});
            view.draw();
            const Image image = view.read();
            // The picture that is read has the scaled size: 50 pixels at a scale of 0.5.
            EXPECT_EQ(image.width, int(100 * quality.scale));
            const auto* middle = image.at(image.width / 2, image.height / 2);
            // The box covers the middle 40 percent of the picture, so this corner is background at
            // each scale. Glow must not tint it, and it must stay opaque.
            const auto* corner = image.at(3, 3);
            EXPECT_GT(middle[0], 250);
            EXPECT_LT(middle[2], 5);
            EXPECT_GT(corner[2], 250);
            EXPECT_LT(corner[0], 5);
            EXPECT_EQ(corner[3], 255);
        }
    }
}
