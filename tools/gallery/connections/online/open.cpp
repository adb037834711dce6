/*
 * Registers an errand that goes straight into a spectated match whose messages are made up. Its
 * scene only hands over: it adds a SpectateDemo to the root, enters the match with the demo's
 * snapshot and starts the feed.
 */
#include "tools/gallery/connections/online/open.h"
#include "engine/scene/tree.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/session/network_manager.h"
#include "tools/gallery/connections/online/spectate_demo.h"
#include "tools/gallery/workshop/errands/errand.h"

namespace {

/// Changes to the match immediately.
class SpectatePrototype : public Node {
private:
    void ready() override
    {
        tree().defer(*this, [this] {
            auto& feed = tree().root().add<SpectateDemo>(); // outlives this scene
            feed.set_name("SpectateDemoFeed");
            service<NetworkManager>().match_id = "demo";
            SpectateEntry::enter(SpectateDemo::snapshot());
            // The feed begins by waiting for game_started, so it has to be started before that
            // signal is emitted.
            feed.play_feed();
        });
    }
};

}

void open_gallery_online(Tree&)
{
    errand::add("scenes/debug/spectate_prototype", "--shot=FOLDER",
        "watches a match; with --shot, saves two pictures and exits",
        [] { return std::make_unique<SpectatePrototype>(); });
}
