/*
 * Registers two scenes with an online match of four made-up players, one to play and one to watch.
 * _build() fills the shared GameSetup, then places a node that replaces the people and chat
 * services beside the match. Shortly after the start, that node sends a few events, so that the
 * display has something to show.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_people.h"
#include "game/table/board/match_scene.h"
#include "game/table/hud/rail/match_chat.h"
#include "tools/gallery/table/hud/open.h"

namespace {

/// Replaces the services that know the other players while its scene is shown.
class Company : public Node, public MatchPeople, public MatchChat {
public:
    explicit Company(bool only_watches) : _only_watches(only_watches) { }

private:
    void enter() override
    {
        // Looked up before this node provides itself as MatchChat. Afterwards, the lookup would
        // return this very node, and is_panel_open() would call itself without end.
        _chat = find_service<MatchChat>();
        if (_chat)
            _chat->panel_visibility_changed.connect(
                this, [this](bool is_open) { panel_visibility_changed.emit(is_open); });
        tree().provide_service<MatchPeople>(*this);
        tree().provide_service<MatchChat>(*this);
        service<NetworkManager>().match_id = "made up"; // otherwise, the match would count as lost
    }
    void ready() override { _bring_life(); }
    Task<> _bring_life()
    {
        // The wait leaves the match time to build its display and connect it before the events are
        // sent.
        co_await seconds(0.5);
        auto& events = service<GameEvents>();
        events.turn_timer_started.emit(8);
        events.turn_penalty_changed.emit(2);
        if (!_only_watches)
            spectator_count_changed.emit(3);
        unread_changed.emit(4);
        events.player_left.emit(1, "disconnected");
    }

    std::string display_name(int seat) const override
    {
        // Covers seats 0 to 3, the four players that _build() sets; callers must not pass another
        // number.
        static constexpr std::string_view NAMES[] = {"Éloïse", "Grand-père Marcel", "Inès", "Tom"};
        return std::string(NAMES[seat]);
    }
    std::string user_id(int seat) const override { return std::to_string(seat); }
    std::string name_of_user(const std::string&) const override { return "Éloïse"; }
    void open_card(int) override { }

    bool is_available() const override { return !_only_watches; }
    bool is_panel_open() const override { return _chat && _chat->is_panel_open(); }
    void set_panel_open(bool open) override
    {
        if (_chat)
            _chat->set_panel_open(open);
    }
    // Agrees with the count that _bring_life() sends through unread_changed.
    int get_unread_count() const override { return 4; }
    bool has_messages() const override { return true; }

    MatchChat* _chat = nullptr; ///< the service that is replaced
    bool _only_watches;
};

}

static std::unique_ptr<Node> _build(bool only_watches)
{
    auto& setup = service<GameSetup>();
    setup.player_count = 4;
    setup.mode = GameSetup::ONLINE;
    // A spectator holds no seat, hence -1; the person who plays sits in seat 0.
    setup.local_seat = only_watches ? -1 : 0;
    setup.spectating = only_watches;
    setup.spectate_target_user_id = only_watches ? "7" : "";
    setup.rules = MatchRules::tamo();
    auto scene = std::make_unique<Node>();
    // Added before the match, so that its services are in place when the match enters the tree.
    scene->add<Company>(only_watches);
    scene->add<MatchScene>();
    return scene;
}

void add_online_gallery()
{
    scenes::add("scenes/test/hud_online", [] { return _build(false); });
    scenes::add("scenes/test/hud_watch", [] { return _build(true); });
}
