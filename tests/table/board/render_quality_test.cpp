/*
 * Changes the graphics quality in the settings and checks that the view, the sun, the lamp, the
 * environment and the pawns' outlines follow without a step of the tree. The nodes are handed to
 * RenderQuality once, and the later changes reach them through the settings alone.
 */
#include "engine/world/environment.h"
#include "engine/world/light.h"
#include "engine/world/world_view.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/render_quality.h"
#include "tests/interface/widgets/stage.h"

namespace {

struct Quality : Stage { };

}

TEST_F(Quality, TheGraphicsQualityAppliesImmediately)
{
    const auto& pawns = tree.start_service<PawnLooks>();
    auto& view = tree.start_service<WorldView>();
    auto& quality = tree.start_service<RenderQuality>();
    auto& environment = view.add<Environment>();
    auto own = environment.settings();
    // This value must survive the change to the lowest quality and back, which may switch the sky
    // but not replace the environment's other settings.
    own.ambient_energy = 0.8f;
    environment.set_settings(own);
    auto& sun = view.add<Sun>();
    auto& lamp = view.add<PointLight>();
    quality.apply_scene_quality(&environment, &sun, &lamp);
    EXPECT_TRUE(pawns.material(0)->next_pass());

    settings->graphics_quality = SettingsManager::GraphicsQuality(7);
    EXPECT_EQ(view.quality().scale, 0.7f) << "unknown values count as the lowest quality";
    EXPECT_EQ(sun.light().shadows, Shadows::OFF);
    EXPECT_FALSE(lamp.is_visible() || environment.settings().has_sky);

    settings->graphics_quality = SettingsManager::HIGH;
    EXPECT_EQ(view.quality().scale, 1);
    EXPECT_EQ(sun.light().shadows, Shadows::FOUR_SPLITS);
    EXPECT_EQ(sun.light().shadow_distance, 18);
    EXPECT_TRUE(sun.light().blends_splits);
    EXPECT_TRUE(lamp.is_visible() && environment.settings().has_sky);
    EXPECT_EQ(environment.settings().ambient_energy, 0.8f);

    // RenderQuality was given this sun earlier, and a change of quality must still work once the
    // sun is due to be deleted.
    sun.queue_free();
    settings->graphics_quality = SettingsManager::MEDIUM;
    EXPECT_EQ(view.quality().scale, 0.85f);
}
