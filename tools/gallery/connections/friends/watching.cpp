/*
 * Plays a friend's part on the back end that runs inside the program, then opens her match as a
 * spectator. The coroutine that ready() starts creates her account, befriends both players, seats
 * her in a quick match and waits before it watches.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "server/base/deaf_wire.h"
#include "server/friends/friends.h"
#include "server/matches/matches.h"
#include "tools/gallery/connections/friends/open.h"

namespace {

/// Opens the match of a friend whom the computer plays for.
class WatchingSample : public Control {
private:
    void ready() override { _watch(); }
    Task<> _watch();
};

}

Task<> WatchingSample::_watch()
{
    constexpr double UNTIL_IT_HAS_BEGUN = 12;
    auto* network = find_service<InsideNetwork>(); // null in a window with `--server`
    // The null check comes first, so without an inside network nothing tries to go online and the
    // scene stays empty.
    if (!network || !co_await service<NetworkManager>().ensure_online_ready_async())
        co_return;
    BackEnd& back_end = network->back_end();
    auto& accounts = back_end.part<Accounts>();
    const std::string id = accounts.create({"device", "a friend's"});
    accounts.rename(id, "Zoé");
    auto& friends = back_end.part<Friends>();
    // Friendship is entered once for each direction.
    friends.add(id, service<NetworkManager>().get_user_id());
    friends.add(service<NetworkManager>().get_user_id(), id);
    auto& matches = back_end.part<Matches>();
    OnlineMatch& match = *matches.find_quick(id, {.size = 4}).match;
    // A copy, as the id is needed again after the long wait, whatever has become of `match` by
    // then.
    const std::string match_id = match.id;
    matches.join(back_end.lines.open({id, "hers"}, std::make_shared<DeafWire>()), match);
    co_await seconds(UNTIL_IT_HAS_BEGUN);
    co_await SpectateEntry::watch_async(match_id, id);
}

void add_watching_sample()
{
    scenes::add<WatchingSample>("scenes/test/watching");
}
