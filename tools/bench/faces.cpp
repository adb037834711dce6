/*
 * Measures how fast a long list of players scrolls while their pictures arrive from a back end in
 * the same process. `Crowd` starts the game's services, fills the back end with accounts and
 * faces, and puts a list with one row for each account into a scroll view. The measurement then
 * moves the view a little before each frame. It gives NAN if nothing can be drawn.
 */
#include "engine/scene/worker.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/faces/avatar_catalog.h"
#include "game/community/faces/profile_picture_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/ludo/match/game_events.h"
#include "server/accounts/accounts.h"
#include "server/faces/pictures.h"
#include "tools/bench/bench.h"
#include "tools/bench/off_screen.h"
#include <cmath>

namespace {

/// A player online, with a back end on the same clock, who looks at a list of players with profile pictures.
struct Crowd : OffScreen {
    explicit Crowd(int players)
    {
        interface.set_theme(game_theme());
        tree.start_service<Mailbox>();
        tree.start_service<Worker>();
        auto& network = tree.start_service<InsideNetwork>(ServerSettings{.calls = {1e9, 1e9}});
        tree.provide_service<Network>(network);
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        tree.start_service<SettingsManager>();
        tree.start_service<GameEvents>();
        auto& manager = tree.start_service<NetworkManager>();
        tree.provide_service<BackendTransport>(manager);
        tree.start_service<PlayerIdentity>();
        tree.start_service<SocialManager>();
        // Kept, so that the measurement can read the download statistics once the frames are over.
        pictures = &tree.start_service<ProfilePictureManager>();
        tree.provide_service<ProfilePictures>(*pictures);
        manager.ensure_online_ready_async();
        // The call above only begins to connect. The tree has to run on for the connection to be
        // made.
        tree.run_for(2);

        std::vector<AvatarCatalog::UploadPair> faces;
        for (int face = 0; face < AvatarCatalog::count(); face++)
            faces.push_back(AvatarCatalog::upload_pair(face));
        BackEnd& back_end = network.back_end();
        back_end.calls.together([&] {
            for (int i = 0; i < players; i++) {
                // Faces are dealt out in turn: if there were 12, player 25 would get face 1. The
                // catalog must hold at least one, or the remainder would have no divisor.
                const auto& face = faces[std::size_t(i) % faces.size()];
                ids.push_back(back_end.part<Accounts>().create({"device", std::to_string(i)}));
                back_end.part<Pictures>().set(ids.back(), face.full, face.thumb);
            }
            return Reply();
        });
        view.place(anchors::FULL);
        // The row number is also the index into `ids`, so `reset` must not get more rows than
        // there are accounts. The function keeps `this`, so a `Crowd` has to stay where it was
        // created.
        view.add<LongList>(
                [this](int row) {
                    auto player = std::make_unique<ListRow>("", "En ligne");
                    player->set_player("Joueuse " + std::to_string(row), ids[std::size_t(row)]);
                    return player;
                },
                0.f)
            .reset(players);
        frame();
    }

    ProfilePictureManager* pictures;
    std::vector<std::string> ids;
    // `tree` belongs to the base, so it is ready before this member, and the view exists before
    // the constructor's body runs.
    ScrollView& view = tree.root().add<ScrollView>();
};

}

MEASURE(
    avatar_list_fps, "frames a second while 1,000 players scroll by and their pictures are fetched, drawn by software")
{
    constexpr int PLAYERS = 1000;
    Crowd crowd(PLAYERS);
    if (!crowd.can_draw)
        return NAN;
    const double fps = frames_per_second([&] {
        const Vec2 next = crowd.view.offset() + Vec2(0, 37);
        // Starts again at the top when the next step would reach the end, so that the list moves
        // however many frames are drawn. With a largest offset of 100, the view goes through 0, 37
        // and 74, then back to 0.
        crowd.view.set_offset(next.y < crowd.view.largest_offset().y ? next : Vec2(0));
        crowd.frame();
    });
    // If nothing was downloaded, the list had no pictures, and the figure is of no use.
    return crowd.pictures->stats.blob_downloads > 0 ? fps : NAN;
}
