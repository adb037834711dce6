/*
 * Sends requests to a back end inside the test process and checks which profile pictures it
 * accepts, how other players get to see them and how much one player can read at a time. A picture
 * goes in as a large and a small square in base64, and comes back by reference or by name. The
 * tests move the clock with step, so results that depend on time need no waiting.
 */
#include "engine/base/base64.h"
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include "server/faces/pictures.h"
#include "server/safety/sanctions.h"
#include "tests/server/client.h"

// The level changes only the red channel, so pictures can differ in colour while their dimensions
// stay valid.
static std::string _square(int side, std::uint8_t level = 90)
{
    Image image(side, side);
    fill(image, Color{level / 255.f, 0.5f, 0.5f, 1});
    return encode_webp(image);
}

TEST(Faces, AreAcceptedOnlyIfReadable)
{
    Direct direct;
    const std::string full = _square(320), thumb = _square(128);
    const auto send = [&](const std::string& full, const std::string& thumb) {
        direct.back_end.step(61);
        return text_in(direct.call("rpc_profile_picture_set", {{"full", to_base64(full)}, {"thumb", to_base64(thumb)}},
                           direct.sign_in("the device of Zoe")),
            "error");
    };
    EXPECT_EQ(send(full, thumb), "account_required");
    Client zoe(direct, "the device of Zoe");
    zoe.open_accounts();
    std::string film = full;
    // In a WebP file the name of the first chunk is at offset 12, after RIFF, the length and WEBP.
    // VP8X announces the extended format.
    film.replace(12, 4, "VP8X");
    // An empty EXIF chunk has 4 bytes of name and 4 of length. The length of the whole file starts
    // at byte 4 with its lowest byte, so that byte must grow by 8 to include the chunk.
    std::string with_place = full + "EXIF" + std::string(4, '\0');
    with_place[4] = char(std::uint8_t(with_place[4]) + 8);
    const struct {
        std::string full, thumb;
        const char* error;
    } CASES[] = {
        {full, thumb, ""},
        {full, "", "invalid_encoding"},
        {full, full, "invalid_dimensions"},
        {encode_png(Image(320, 320)), thumb, "invalid_format"},
        {encode_webp_lossless(Image(320, 320)), thumb, "invalid_format"},
        {film, thumb, "invalid_format"},
        {with_place, thumb, "invalid_format"},
        {full.substr(0, full.size() / 2), thumb, "invalid_format"},
        {full + std::string(96 * 1024, ' '), thumb, "too_large"},
    };
    // The names bound here hide the valid pictures above. After the loop, full and thumb mean the
    // valid ones again, so only the mute can explain the last error.
    for (const auto& [full, thumb, error] : CASES)
        EXPECT_EQ(send(full, thumb), error);
    direct.back_end.part<Sanctions>().impose(zoe.user_id, Silences::MUTED, 7, "a rude picture");
    EXPECT_EQ(send(full, thumb), "muted");
}

TEST(Faces, GetANewReferenceAfterEachChange)
{
    Direct direct;
    Client zoe(direct, "the device of Zoe"), max(direct, "the device of Max");
    zoe.befriend(max);
    const std::string match = text_in(zoe.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId");
    zoe.join(match);
    max.join(match);
    const std::string thumb = to_base64(_square(128));
    const auto choose = [&](std::uint8_t level) {
        return text_in(
            zoe.call("rpc_profile_picture_set", {{"full", to_base64(_square(320, level))}, {"thumb", thumb}}),
            "avatarUrl");
    };
    const std::string first = choose(1), second = choose(2);
    EXPECT_NE(first, second);
    EXPECT_LT(first, second) << "later pictures have greater names, even within the same millisecond";
    zoe.wish(MatchOp::INTENT_PROFILE_REFRESH);
    EXPECT_EQ(text_in(max.heard(MatchOp::PROFILE_UPDATED), "avatarUrl"), second);
    EXPECT_EQ(text_in(list_in(max.call("list_friends"), "friends")[0]["user"], "avatar_url"), second);

    const auto read = [&](const char* size) {
        // The unknown name must add no entry, which the comparison of the whole array below
        // proves.
        return max.call("read_pictures", {{"names", {zoe.user_id + size, "nobody:thumb"}}})["objects"];
    };
    EXPECT_EQ(read(":thumb"), (Json{{{"user_id", zoe.user_id}, {"key", "thumb"}, {"ref", second}, {"data", thumb}}}));
    EXPECT_EQ(text_in(read(":full")[0], "data"), to_base64(_square(320, 2)));
    zoe.call("rpc_profile_picture_remove");
    EXPECT_EQ(read(":thumb"), Json::array());
    EXPECT_EQ(text_in(dictionary_in(zoe.call("read_account"), "user"), "avatar_url"), "");
}

TEST(Faces, OfManyPlayersAreReadInBatches)
{
    Direct direct;
    const std::string token = direct.sign_in("the device of Zoe"), large(96 * 1024, 'x');
    Json names = Json::array();
    for (int i = 0; i < 50; i++) {
        const std::string id = direct.back_end.part<Accounts>().create({"device", std::to_string(i)});
        direct.back_end.part<Pictures>().set(id, large, "small");
        names.push_back(id + (i == 0 ? ":thumb" : ":full"));
    }
    const auto read = [&] { return direct.call("read_pictures", {{"names", names}}, token)["objects"].size(); };
    // Six pictures of 96 KB make 768 KB in base64, and a seventh would make 896 KB. The small one
    // brings the number to 7.
    EXPECT_EQ(read(), 7u) << "one small picture, and large ones up to a total of 800 KB";
    for (int i = 0; i < 20; i++)
        read();
    // The 21 reads before have used up what this player may read for now. The answer is then an
    // empty list, until a minute has passed.
    EXPECT_EQ(read(), 0u);
    direct.back_end.step(60);
    EXPECT_EQ(read(), 7u);
}
