/*
 * Puts looks on a preview stage inside a bare scene tree and examines the first mesh below the
 * stage's mount: which one it is, how far it has turned and whether a camera sees all of it. Time
 * passes only when a test runs the tree, so spinning and emotes are checked after a chosen number
 * of seconds. Pictures that need the GPU and thumbnails drawn into a plain image are checked on
 * their own at the end.
 */
#include "engine/gpu/device.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "game/belongings/looks/cosmetic_preview_stage.h"
#include "game/belongings/looks/dice_thumbnail.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/belongings/looks/pawn_skins.h"
#include "game/belongings/looks/toy_emote.h"
#include "game/table/board/dice/die.h"
#include "game/table/board/pawns/pawn_looks.h"
#include <gtest/gtest.h>

namespace {

struct Stage : testing::Test {
    // Null stands for an empty stage, so a test can check the pointer itself.
    MeshInstance* shown() const
    {
        const auto all = stage.mount().all<MeshInstance>();
        return all.empty() ? nullptr : all.front();
    }

    // Members are set up in this order: the tree must exist before the service and the stage that
    // are created in it.
    Tree tree;
    PawnLooks& looks = tree.start_service<PawnLooks>();
    CosmeticPreviewStage& stage = tree.root().add<CosmeticPreviewStage>();
};

}

TEST_F(Stage, ShowsOneLookAtATime)
{
    // Each pair is the seat asked for and the one expected. Seats are limited to 0 to 3, so 7
    // gives 3, -2 gives 0, and 1 stays as it is.
    for (const auto& [seat, nearest] : {std::pair(7, 3), {-2, 0}, {1, 1}}) {
        stage.show_skin("skin_tambour", seat);
        ASSERT_EQ(stage.mount().child_count(), 1);
        EXPECT_EQ(shown()->mesh(), drawn_pawn_skin("skin_tambour", nearest).mesh);
        stage.show_skin("", seat);
        EXPECT_EQ(shown()->mesh(), PawnLooks::portrait_of(nearest)) << "an empty id shows the plain pawn";
    }
    stage.show_die(nullptr);
    EXPECT_FALSE(shown());
    stage.show_yard("yard_marelle");
    stage.show_look(*CosmeticPreviewPayload::for_die("die_minuit"));
    EXPECT_EQ(shown()->mesh(), Die3D::get_die_mesh());
    EXPECT_EQ(shown()->drawn_material(0)->color(), DiceCatalog::shared().find("die_minuit")->body_color);
    stage.clear();
    // After `clear` there is no emote left to replay, so this must not bring anything back.
    stage.replay_emote();
    EXPECT_FALSE(shown());
}

TEST_F(Stage, RotatesLooksWithFewRedraws)
{
    stage.show_skin("skin_phare");
    stage.set_auto_spin(30);
    tree.run_for(1);
    // One second at 30 degrees per second. The tolerance of 0.06 radians is about 3.4 degrees, or
    // a little over a tenth of a second of turning.
    EXPECT_NEAR(stage.mount().rotation().y, glm::radians(30.f), 0.06f);
    EXPECT_GT(tree.idle_time(), 0) << "the next frame would look the same";
    stage.hide();
    tree.run_for(0.1);
    EXPECT_GT(tree.idle_time(), 1) << "nothing is drawn while it is hidden";
    stage.show();
    tree.run_for(0.1);
    stage.set_auto_spin(0);
    // Read after the spin has been set to 0, so the angle must stay exactly equal.
    const float at_rest = stage.mount().rotation().y;
    tree.run_for(1);
    EXPECT_EQ(stage.mount().rotation().y, at_rest);
}

TEST_F(Stage, StaysVisibleAfterAnEmoteHasEnded)
{
    add_toy_emotes();
    stage.show_emote("capture_coucou", false);
    tree.run_for(3);
    EXPECT_TRUE(shown());
    stage.clear();
    tree.run_for(0.1);
    EXPECT_FALSE(shown());
}

TEST_F(Stage, TheCameraShowsTheWholeLook)
{
    auto& eye = stage.add<Camera>();
    for (const char* skin : {"skin_tortue", "skin_chess_king"}) {
        stage.show_skin(skin);
        stage.frame(eye, 0.5f);
        for (const Surface& surface : shown()->mesh()->levels().front().surfaces)
            for (const Vertex& vertex : surface.vertices) {
                // A point is within the picture's width and height if |x| and |y| are less than w
                // in clip space. This also fails for points behind the camera, where w is
                // negative.
                const Vec4 clip =
                    eye.projection_matrix(0.5f) * eye.view_matrix() * Vec4(shown()->to_global(vertex.position), 1);
                ASSERT_LT(std::max(std::abs(clip.x), std::abs(clip.y)), clip.w) << skin;
            }
    }
}

TEST_F(Stage, EachPictureIsDrawnOnlyOnce)
{
    if (!gpu::start_off_screen())
        GTEST_SKIP();
    const auto& card = tree.root().add<LookPicture>("skin_tambour");
    const auto& banner = tree.root().add<LookPicture>("skin_tambour");
    tree.run_for(0.2);
    EXPECT_TRUE(card.texture());
    EXPECT_EQ(card.texture(), banner.texture());
}

TEST(DiceThumbnails, ShowAFiveInTheColorsOfTheSkin)
{
    const DiceSkinDefinition& skin = *DiceCatalog::shared().find("die_minuit");
    const Image image = DiceThumbnail::draw(skin);
    // The pixel must be opaque. The tolerance of 0.01 is about 2.5 steps of an 8-bit channel,
    // which leaves room for rounding.
    const auto is_at = [&](int x, int y, const Color& color) {
        const std::uint8_t* pixel = image.at(x, y);
        return pixel[3] == 255 && std::abs(pixel[0] / 255.f - color.r) < 0.01f
            && std::abs(pixel[2] / 255.f - color.b) < 0.01f;
    };
    for (const int corner : {0, 95})
        EXPECT_EQ(image.at(corner, corner)[3], 0);
    // Three pips lie on the diagonal, 20 pixels apart, with the middle one at 48.
    for (const int place : {28, 48, 68})
        EXPECT_TRUE(is_at(place, place, skin.pip_color)) << place;
    // Halfway between the two upper pips the body shows, as a five has no pip there.
    EXPECT_TRUE(is_at(48, 28, skin.body_color));
    // The outline covers row 10 and has ended by row 14.
    EXPECT_TRUE(is_at(48, 10, skin.outline_color) && !is_at(48, 14, skin.outline_color));
    EXPECT_EQ(DiceThumbnail::for_skin(&skin), DiceThumbnail::for_skin(&skin));
    EXPECT_FALSE(DiceThumbnail::for_skin(nullptr));
}
