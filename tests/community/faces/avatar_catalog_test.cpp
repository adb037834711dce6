/*
 * Checks the ready-made faces players can pick. Each of the 36 indices must give two square WebP
 * files within the upload limits, and an index outside 0 to 35 must give empty values.
 */
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "game/community/faces/avatar_catalog.h"
#include <gtest/gtest.h>
#include <set>

TEST(Faces, AreSmallEnoughToBeUploaded)
{
    constexpr std::size_t FULL_MOST = 96 * 1024, THUMB_MOST = 24 * 1024; // the limits of the back end
    std::set<std::string> different;
    ASSERT_EQ(AvatarCatalog::count(), 36);
    for (int face = 0; face < AvatarCatalog::count(); face++) {
        const auto pair = AvatarCatalog::upload_pair(face);
        EXPECT_TRUE(pair.ok && pair.error.empty()) << face;
        for (const auto& [file, side, most] : {std::tuple(pair.full, 320, FULL_MOST), {pair.thumb, 128, THUMB_MOST}}) {
            const ImageInfo info = measure_image(file);
            EXPECT_EQ(info.format, ImageFormat::WEBP) << face;
            EXPECT_EQ(info.width, side) << face;
            EXPECT_EQ(info.height, side) << face;
            // In a WebP file, bytes 12 to 15 name the first chunk. The plain "VP8 " means lossy
            // pixels follow directly, whereas a file with metadata starts with "VP8X".
            EXPECT_EQ(file.substr(12, 4), "VP8 ") << face << ": the file contains nothing but the picture";
            EXPECT_LE(file.size(), most) << face;
            EXPECT_FALSE(decode_image(file).is_empty()) << face;
            different.insert(file);
        }
    }
    // 36 faces with two files each make 72. The set drops duplicates, so a face listed twice would
    // lower the number.
    EXPECT_EQ(different.size(), 72u);
}

TEST(Faces, AreIdentifiedByTheirIndex)
{
    EXPECT_EQ(AvatarCatalog::id_of(7), "avatar_07");
    EXPECT_EQ(AvatarCatalog::gender_of(0), "f");
    EXPECT_EQ(AvatarCatalog::gender_of(35), "m");
    for (const int nobody : {-1, 36}) {
        EXPECT_EQ(AvatarCatalog::gender_of(nobody), "");
        EXPECT_EQ(AvatarCatalog::upload_pair(nobody).error, "empty");
        EXPECT_EQ(AvatarCatalog::thumb_texture(nobody), nullptr);
    }
    const auto thumb = AvatarCatalog::thumb_texture(5);
    EXPECT_EQ(AvatarCatalog::thumb_texture(5), thumb);
    AvatarCatalog::clear_cache();
    // The texture loaded before clearing is still used below, so it has to outlive its cache
    // entry.
    EXPECT_NE(AvatarCatalog::thumb_texture(5), thumb);
    EXPECT_EQ(thumb->width(), 128);
}
