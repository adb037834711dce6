#include "engine/base/base64.h"
#include "game/shared/identity/profile_picture_codec.h"
#include "tests/community/faces/photos.h"
#include "tests/server/client.h"

using Codec = ProfilePictureCodec;

/// Returns the number of broken pictures to test. LUDO_PICTURES sets another one.
static int _count()
{
    const char* wanted = std::getenv("LUDO_PICTURES");
    return wanted ? std::atoi(wanted) : 300;
}

/// Changes some bytes, and removes or duplicates a part of the file.
static std::string _broken(std::string file, std::uint32_t& chance)
{
    const auto below = [&](std::size_t most) {
        chance = chance * 1664525 + 1013904223;
        return std::size_t(chance >> 8) % std::max<std::size_t>(most, 1);
    };
    const std::size_t headers = std::min<std::size_t>(file.size() / 2, 64);
    const bool is_in_headers = below(2) != 0;
    for (std::size_t i = 0; i <= below(6); i++)
        file[is_in_headers ? below(headers) : headers + below(file.size() - headers)] = char(below(256));
    const std::size_t at = below(file.size()), length = below(file.size() / 4);
    if (const std::size_t kind = below(6); kind == 0)
        file.erase(at, length);
    else if (kind == 1)
        file.insert(at, file.substr(below(file.size()), length));
    return file;
}

TEST(BrokenPictures, NeverCrashTheBackEnd)
{
    Direct direct({.calls = {1e9, 1e9}});
    Client zoe(direct, "the device of Zoe"), max(direct, "the device of Max");
    zoe.open_accounts();
    std::string token;
    auto chance = std::uint32_t(_count()); // another count also means other pictures
    Image skin = scene(320, 320);
    for (std::size_t i = 0; i < skin.pixels.size(); i += 4) // adds noise, so that most of the file is picture data
        skin.pixels[i + 1] = std::uint8_t((chance = chance * 1664525 + 1013904223) >> 27);
    const auto face = Codec::build_upload(skin);
    const std::string photos[] = {encode_png(scene(130, 110)), phone_photo(scene(130, 110), 6),
        print_photo(scene(110, 100)), grey_photo(scene(110, 100)), encode_webp(scene(130, 110)),
        encode_webp_lossless(scene(130, 110))};
    int accepted = 0, framed = 0;
    for (int i = 0; i < _count(); i++) {
        // A picture that a player has chosen and framed
        const auto source = Codec::load_source(_broken(photos[std::size_t(i) % std::size(photos)], chance));
        ASSERT_EQ(source.ok, !source.image.is_empty());
        if (source.ok && framed++ % 20 == 0)
            Codec::build_upload(Codec::crop_square(source.image, Codec::centered_square(source.image)));

        // A picture sent by an attacker, and shown to others if the back end accepts it
        const bool is_full = i % 2;
        const std::string full = is_full ? _broken(face.full, chance) : face.full;
        const std::string thumb = is_full ? face.thumb : _broken(face.thumb, chance);
        direct.back_end.step(61); // otherwise, the limit for changes would be reached
        if (i % 1000 == 0)
            token = direct.sign_in("the device of Zoe");
        const Json answer =
            direct.call("rpc_profile_picture_set", {{"full", to_base64(full)}, {"thumb", to_base64(thumb)}}, token);
        if (bool_in(answer, "ok")) {
            accepted++;
            const Json read = max.call("read_pictures", {{"names", {zoe.user_id + ":full", zoe.user_id + ":thumb"}}});
            ASSERT_EQ(list_in(read, "objects").size(), 2u);
            for (const Json& object : list_in(read, "objects")) {
                const int side = text_in(object, "key") == "full" ? Codec::FULL_SIDE : Codec::THUMB_SIDE;
                ASSERT_EQ(Codec::decode_stored(from_base64(text_in(object, "data")), side).width, side);
            }
        }
    }
    EXPECT_GT(framed, _count() / 20);
    EXPECT_GT(accepted, _count() / 20) << "slightly wrong colours do no harm";
}
