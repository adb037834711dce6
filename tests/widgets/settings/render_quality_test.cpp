/*
 * Checks that one assignment to the graphics setting reaches an environment, a sun and a lamp that
 * were handed over earlier. The fixture is itself the pawn service, so the outline request ends up
 * in a flag that the test can read. The tier then goes down, up and to the middle, and the
 * environment's own value has to survive the trip.
 */
#include "engine/world/environment.h"
#include "engine/world/light.h"
#include "engine/world/world_view.h"
#include "game/widgets/settings/pawn_materials.h"
#include "game/widgets/settings/render_quality.h"
#include "tests/widgets/stage.h"

namespace {

struct Quality : Stage, PawnMaterials {
    std::vector<std::shared_ptr<Material>> pawn_materials() override { return {}; }
    void set_outlined(bool outlined) override { are_pawns_outlined = outlined; }

    bool are_pawns_outlined = false;
};

}

TEST_F(Quality, ATierChangesTheWorldAtOnceAndBack)
{
    tree.provide_service<PawnMaterials>(*this);
    auto& view = tree.start_service<WorldView>();
    auto& quality = tree.start_service<RenderQuality>();
    auto& environment = view.add<Environment>();
    auto own = environment.settings();
    // This value belongs to the scene, not to a tier. It is compared again after the return to
    // HIGH.
    own.ambient_energy = 0.8f;
    environment.set_settings(own);
    auto& sun = view.add<Sun>();
    auto& lamp = view.add<PointLight>();
    quality.apply_scene_quality(&environment, &sun, &lamp);
    EXPECT_TRUE(are_pawns_outlined);

    settings->graphics_quality = SettingsManager::GraphicsQuality(7);
    EXPECT_EQ(view.quality().scale, 0.7f) << "what it does not know counts as the lowest";
    EXPECT_EQ(sun.light().shadows, Shadows::OFF);
    EXPECT_FALSE(lamp.is_visible() || environment.settings().has_sky);

    settings->graphics_quality = SettingsManager::HIGH;
    EXPECT_EQ(view.quality().scale, 1);
    EXPECT_EQ(sun.light().shadows, Shadows::FOUR_SPLITS);
    EXPECT_EQ(sun.light().shadow_distance, 18);
    EXPECT_TRUE(lamp.is_visible() && environment.settings().has_sky);
    EXPECT_EQ(environment.settings().ambient_energy, 0.8f);

    // The sun was handed over by address, so the next tier change also has to work once the sun
    // has asked to be freed.
    sun.queue_free();
    settings->graphics_quality = SettingsManager::MEDIUM;
    EXPECT_EQ(view.quality().scale, 0.85f);
}
