/*
 * Tests the service that supplies players' pictures, from the back end through the device's files
 * to textures in memory. Asking for a texture answers immediately and, if need be, starts a lookup
 * of the reference followed by a download, so the tests let time pass and ask again. The service's
 * statistics and the list of requests show which way was taken. The last test examines the cache
 * on the device by itself.
 */
#include "engine/gpu/texture.h"
#include "engine/scene/worker.h"
#include "game/community/faces/avatar_catalog.h"
#include "game/community/faces/profile_picture_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/shared/identity/profile_picture_codec.h"
#include "server/accounts/accounts.h"
#include "server/faces/pictures.h"
#include "tests/connections/online/online_game.h"
#include <fstream>

namespace {

// Signs a player up in a simulated game. Time passes only through the tree's steps, which makes
// waits of many seconds quick and repeatable.
struct PicturesTest : testing::Test {
    PicturesTest()
    {
        game.tree.start_service<Worker>(0);
        game.tree.start_service<PlayerIdentity>();
        game.tree.start_service<SocialManager>();
        begin();
        EXPECT_TRUE(game.done(game.manager->signup_email_async("zoe@example.com", "12345678")).ok);
        EXPECT_TRUE(game.done(game.manager->ensure_online_ready_async()));
        wait(1);
    }
    /// Starts the service, or restarts it.
    void begin()
    {
        // The former service must be gone before the next one starts. The step below carries out
        // the deletion, and the signal is connected anew because it belongs to the new object.
        if (pictures)
            pictures->queue_free();
        game.tree.step(0.05);
        pictures = &game.tree.start_service<ProfilePictureManager>();
        pictures->picture_changed.connect([this](const std::string& id) { changed.push_back(id); });
        game.tree.step(0.05);
    }
    void wait(double seconds)
    {
        // Advances in small steps rather than in one leap, so that answers and the requests that
        // follow from them get their turns.
        for (double passed = 0; passed < seconds; passed += 0.05)
            game.tree.step(0.05);
    }
    std::string meet(int number)
    {
        // Creates the account directly in the back end, which leaves the client's requests
        // uncounted.
        return game.network.back_end().part<Accounts>().create({"device", std::to_string(number)});
    }
    void give_face(const std::string& user_id, int face)
    {
        // Kept for the whole run, so each face is prepared once, however many players and tests
        // use it.
        static std::map<int, AvatarCatalog::UploadPair> pairs; ///< by the face's index
        auto& pair = pairs[face];
        if (!pair.ok)
            pair = AvatarCatalog::upload_pair(face);
        game.network.back_end().part<Pictures>().set(user_id, pair.full, pair.thumb);
    }
    int asked(const std::string& call) const
    {
        return int(std::ranges::count_if(
            game.requests, [&](const HttpRequest& request) { return request.address.ends_with("/call/" + call); }));
    }

    OnlineGame game;
    ProfilePictureManager* pictures = nullptr;
    std::vector<std::string> changed;
};

constexpr auto FULL = ProfilePictures::FULL;

}

TEST_F(PicturesTest, AreFetchedInBatches)
{
    std::vector<std::string> ids;
    for (int i = 0; i < 120; i++)
        ids.push_back(meet(i));
    // Only the even numbers get a face, so 60 of the 120 players have a picture.
    for (int i = 0; i < 120; i += 2)
        give_face(ids[std::size_t(i)], i % 36);
    ids.push_back("nobody");
    pictures->stats = {};
    // Screens ask in each frame. The repeated questions for 121 players must end in a single
    // lookup.
    for (int frame = 0; frame < 3; frame++) {
        for (const std::string& id : ids)
            EXPECT_EQ(pictures->texture_for(id), nullptr);
        game.tree.step(0.01);
    }
    wait(2);
    EXPECT_EQ(pictures->stats.ref_lookups, 1);
    EXPECT_EQ(pictures->stats.blob_downloads, 60);
    // Only the 60 existing pictures are downloaded: 50 in the first call and 10 in the second.
    EXPECT_EQ(asked("read_pictures"), 2) << "50 players per call";
    EXPECT_EQ(pictures->texture_for(ids[0])->width(), 128);
    EXPECT_EQ(pictures->texture_for(ids[1]), nullptr);
    EXPECT_EQ(pictures->texture_for(""), nullptr);
    wait(2);
    EXPECT_EQ(pictures->stats.ref_lookups, 1) << "the result is cached, also for players without a picture";

    // Only the thumbnail was loaded so far. This question starts the download of the full picture.
    EXPECT_EQ(pictures->texture_for(ids[0], FULL)->width(), 128)
        << "the small picture is shown until the large one has arrived";
    wait(1);
    EXPECT_EQ(pictures->texture_for(ids[0], FULL)->width(), 320);
}

TEST_F(PicturesTest, OutdatedPicturesAreNotShown)
{
    const std::string max = meet(1);
    give_face(max, 1);
    pictures->request(max);
    wait(1);
    const std::string first = pictures->ref_for(max);
    const auto face = pictures->texture_for(max);
    ASSERT_TRUE(face);
    // The back end has the new picture now, but the client learns of it through the event below.
    give_face(max, 2);
    const std::string second = game.network.back_end().part<Accounts>().find(max)->avatar_url;
    game.events.net_profile_updated.emit(max, 1, second);
    EXPECT_EQ(pictures->texture_for(max), nullptr) << "no picture is better than the old one";
    wait(1);
    const auto new_face = pictures->texture_for(max);
    EXPECT_TRUE(new_face && new_face != face);
    changed.clear();
    // The first reference is older than the known one and the second is the same. Neither may
    // cause a change, since messages can arrive late or twice.
    pictures->learn_ref(max, first);
    pictures->learn_ref(max, second);
    EXPECT_EQ(pictures->ref_for(max), second) << "an outdated reference is ignored";
    EXPECT_TRUE(changed.empty());
    // Anything that is no valid reference counts as having no picture, so the texture goes and the
    // change is reported.
    pictures->learn_ref(max, "http://elsewhere");
    EXPECT_EQ(changed, std::vector{max});
    EXPECT_EQ(pictures->texture_for(max), nullptr);
}

TEST_F(PicturesTest, AreCachedOnTheDeviceUntilThePlayerChanges)
{
    const std::string max = meet(1);
    give_face(max, 1);
    pictures->request(max);
    // Long enough for the picture and its reference to be saved, since the restarted service has
    // to find both.
    wait(3);
    const std::size_t requests = game.requests.size();
    begin();
    EXPECT_TRUE(pictures->texture_for(max)) << "loaded from the device immediately";
    // The texture came from the device without waiting for the network. The question to the back
    // end follows later and finds the same reference, so nothing is downloaded.
    EXPECT_EQ(game.requests.size(), requests);
    EXPECT_EQ(pictures->stats.disk_hits, 1);
    wait(1);
    EXPECT_EQ(pictures->stats.ref_lookups, 1) << "the back end is asked again nevertheless";
    EXPECT_EQ(pictures->stats.blob_downloads, 0);

    // The names stay valid while the contents do not, so the damage shows only when a file is
    // decoded. The service must then fall back on the back end.
    for (const auto& file : user_folder().list("profile_pictures", ".webp"))
        user_folder().write("profile_pictures/" + file.name, "spoilt");
    begin();
    EXPECT_EQ(pictures->texture_for(max), nullptr);
    wait(1);
    EXPECT_TRUE(pictures->texture_for(max)) << "downloaded again";

    // Logging out forgets the pictures in memory and deletes their folder.
    game.done(game.manager->logout_async());
    wait(3);
    EXPECT_EQ(pictures->ref_for(max), "");
    EXPECT_FALSE(user_folder().exists("profile_pictures"));
}

TEST_F(PicturesTest, TheCacheInMemoryIsLimited)
{
    constexpr int MOST = ProfilePictureManager::MEMORY_MAX_TEXTURES;
    std::vector<std::string> ids;
    // Creates one player more than fit into memory.
    for (int i = 0; i <= MOST; i++) {
        ids.push_back(meet(i));
        give_face(ids.back(), 3);
    }
    std::ranges::sort(ids); // the order in which they are loaded
    for (int i = 0; i < MOST; i++)
        pictures->request(ids[std::size_t(i)]);
    wait(2);
    // Without this, the first player would be the one used longest ago and would be dropped. Now
    // it is the second one, which has to be read from the device again.
    pictures->request(ids[0]); // marks it as recently used
    pictures->request(ids[MOST]);
    wait(1);
    pictures->stats = {};
    pictures->request(ids[0]);
    EXPECT_EQ(pictures->stats.disk_hits, 0);
    pictures->request(ids[1]);
    EXPECT_EQ(pictures->stats.disk_hits, 1);
}

TEST_F(PicturesTest, FailedDownloadsAreRetriedAfterAWhile)
{
    const std::string max = meet(1);
    give_face(max, 1);
    const LogCapture unheard([](LogLevel, const std::string&) { });
    // The first lookup fails. The second request comes too early and must not cause another one,
    // as the count of 1 shows, but after 30 seconds a request is let through.
    game.network.answers = {{503}};
    pictures->request(max);
    wait(2);
    pictures->request(max);
    wait(2);
    EXPECT_EQ(pictures->stats.ref_lookups, 1);
    wait(30);
    pictures->request(max);
    wait(1);
    EXPECT_TRUE(pictures->texture_for(max));
}

TEST_F(PicturesTest, TheOwnPictureIsShownOnceUploaded)
{
    const std::string me = game.manager->get_user_id();
    const auto pair = AvatarCatalog::upload_pair(5);
    int own_changes = 0;
    pictures->my_picture_changed.connect([&] { own_changes++; });
    const auto sending = pictures->upload_my_picture_async(pair.full, pair.thumb);
    // The first upload is still running. The refusal is available immediately, without a step in
    // between.
    EXPECT_EQ(pictures->upload_my_picture_async(pair.full, pair.thumb).result().error, "busy");
    EXPECT_TRUE(game.done(sending).ok);
    EXPECT_TRUE(pictures->texture_for(me));
    EXPECT_EQ(pictures->texture_for(me, FULL)->width(), 320);
    EXPECT_EQ(own_changes, 1);
    game.done(game.manager->fetch_account_async());
    EXPECT_EQ(own_changes, 1) << "the picture is still the same";
    // The player's own picture is taken from the uploaded files, in both sizes.
    EXPECT_EQ(pictures->stats.blob_downloads, 0);

    give_face(me, 6); // chosen on another device
    game.done(game.manager->fetch_account_async());
    wait(1);
    EXPECT_EQ(own_changes, 2);
    EXPECT_TRUE(pictures->texture_for(me, FULL));
    // One download for each size, as the picture from the other device replaces both.
    EXPECT_EQ(pictures->stats.blob_downloads, 2);

    // A thumbnail in place of the full picture has 128 pixels instead of 320. The refusal must not
    // touch the picture already there.
    EXPECT_EQ(game.done(pictures->upload_my_picture_async(pair.thumb, pair.thumb)).error, "invalid_dimensions");
    EXPECT_TRUE(pictures->texture_for(me)) << "the former picture is kept";
    EXPECT_TRUE(game.done(pictures->remove_my_picture_async()).ok);
    EXPECT_FALSE(pictures->has_my_picture() || pictures->texture_for(me));
    EXPECT_EQ(pictures->edit_block_reason(), "");
    // Being signed in does not help on another host, so editing is blocked there before the player
    // has even logged out.
    game.settings.set_server_host("example.com");
    wait(1);
    EXPECT_EQ(pictures->edit_block_reason(), "account_required") << "the saved account is for another server";
    game.done(game.manager->logout_async());
    EXPECT_EQ(pictures->edit_block_reason(), "account_required");
    EXPECT_EQ(game.done(pictures->remove_my_picture_async()).error, "not_authenticated");
}

// Uses the cache without the service. Writing, saving and pruning return functions that do the
// work when called, which the second pair of brackets does right away.
TEST(PictureCache, KeepsOnlyTheLatestPictures)
{
    const FreshUserFolder folder;
    constexpr char DIR[] = "profile_pictures/";
    // Uses the same number as time and as ending, so ref(1) ends in 0000000000000001 and a higher
    // number is a later picture.
    const auto ref = [](int ms) { return ProfilePictureCodec::make_ref(ms, fmt::format("{:016x}", ms)); };
    PictureCache cache;
    cache.give_to("zoe");
    PictureCache::Refs refs;
    for (int i = 1; i <= 700; i++)
        refs[fmt::format("player {}", i)] = ref(i);
    cache.save_refs(refs)();
    // The 600 latest references are kept, which are numbers 101 to 700.
    EXPECT_EQ(cache.read_refs().size(), 600u);
    EXPECT_FALSE(cache.read_refs().contains("player 100"));
    EXPECT_TRUE(cache.read_refs().contains("player 101"));

    const std::string thumb = PictureCache::name_of("a/b", "thumb", ref(1));
    // The slash is replaced so that the name cannot lead into another folder. Without a valid
    // reference there is no name.
    EXPECT_EQ(thumb, "a_b_thumb_0000000000000001.webp");
    EXPECT_EQ(PictureCache::name_of("a/b", "thumb", "none"), "");
    cache.write(thumb, "old")();
    cache.write(PictureCache::name_of("a/b", "full", ref(1)), "large")();
    // Replaces the player's older thumbnail but leaves the full picture, so two files remain.
    cache.write(PictureCache::name_of("a/b", "thumb", ref(2)), "new")();
    EXPECT_FALSE(cache.has(thumb) || user_folder().exists(DIR + thumb));
    EXPECT_EQ(user_folder().list(DIR, ".webp").size(), 2u);

    // Two files are there already. 398 more make 400, which is still allowed. In the second round
    // the same names are written again plus one new, and 401 files are cut down to 320, so that
    // pruning is not needed again at the next file.
    for (const auto& [others, left] : {std::pair(398, 400u), {399, 320u}}) {
        for (int i = 0; i < others; i++)
            std::ofstream(user_folder().path_of(DIR + PictureCache::name_of(std::to_string(i), "thumb", ref(i))));
        cache.prune()();
        EXPECT_EQ(user_folder().list(DIR, ".webp").size(), left);
    }

    // This write was prepared for the former player and runs after the cache has changed hands. It
    // must do nothing, or the next player would find someone else's picture.
    const auto late = cache.write(thumb, "late");
    cache.give_to("max");
    late();
    EXPECT_TRUE(user_folder().list(DIR, ".webp").empty() && cache.read_refs().empty());
    // The first entry is not a string and the second one's ending is too short. They are skipped,
    // and the valid third one is still read.
    user_folder().write(
        std::string(DIR) + "refs.json", R"({"zoe": 7, "max": "tamo-pp://v1/1/0", "ines": ")" + ref(1) + "\"}");
    EXPECT_EQ(PictureCache().read_refs().size(), 1u);
}
