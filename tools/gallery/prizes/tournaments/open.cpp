/*
 * Registers scenes for the screens of player tournaments, each fed with prepared replies. Small
 * functions build the JSON and nest: a stake goes into a community, a community into an event, an
 * event into a preview or a list. When a scene opens, its replies are made, a PreparedBackEnd with
 * them becomes the transport service, a list of events goes straight to the EventManager, and then
 * the real screen is built. The share cards need no back end and are built directly from their
 * data.
 */
#include "tools/gallery/prizes/tournaments/open.h"
#include "engine/base/text.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/interface_view.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/navigation/doors.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/tournaments/tournament_share_card.h"
#include "tools/gallery/prizes/tournaments/prepared_back_end.h"

/// Returns a time in the future, or in the past for a negative number, as the back end sends it.
static std::int64_t _in_hours(double hours)
{
    // The product is cut to whole seconds: 0.4 hours become 1440, -2 hours become -7200. The
    // result counts from the moment of the call, so a reply that is built early ages until its
    // scene is opened.
    return Tree::current().clock().unix_seconds() + std::int64_t(hours * 3600);
}

static Json _stake()
{
    // The numbers agree with each other and with the 12 members of _community: 12 × 50 = 600 in
    // the pot, less 10 percent leaves 540, and 270 + 162 + 108 = 540. Change them together.
    return {{"entry_fee", 50}, {"pot", 600}, {"prizes", {270, 162, 108}}, {"rake_percent", 10}, {"min_qualified", 4}};
}

static Json _community(const char* format)
{
    // The usual case: a public tournament that the player has joined but doesn't organize. Callers
    // overwrite single keys for the other cases.
    return {{"visibility", "PUBLIC"}, {"is_member", true}, {"is_organizer", false}, {"invite_code", "MARE42"},
        {"invite_link", "https://example.com/tournoi/?c=MARE42"}, {"organizer_name", "LeRoiDuDoubleSix_972"},
        {"member_count", 12}, {"max_players", 32}, {"format", format}, {"stake", _stake()}};
}

static Json _event(Json community)
{
    // Began two hours ago and runs for another 22, so it counts as active unless a caller changes
    // the times. The page scenes look it up by the id "cup".
    return {{"id", "cup"}, {"display_name", "Coupe du quartier"},
        {"description", "Le dimanche, on joue chez Mamie. Celui qui perd fait la vaisselle."},
        {"event_type", "COMMUNITY"}, {"theme_color", "#ff5c8a"}, {"arena_skin_id", "arena_gradins"},
        {"starts_at", _in_hours(-2)}, {"ends_at", _in_hours(22)}, {"match_party_size", 2}, {"points_per_win", 3},
        {"points_per_participation", 1}, {"max_counted_matches_per_day", 10}, {"community", std::move(community)}};
}

static Json _profile(const char* level)
{
    // The string_view makes this compare the text; two plain char pointers would compare
    // addresses.
    const bool is_organizer = level == std::string_view("ORGANIZER");
    Json profile{{"ok", true}, {"level", level}, {"can_create", true},
        {"eligibility",
            {{"account_age_ok", false}, {"account_age_days", 3}, {"games_ok", false}, {"games_played", 12}}},
        {"limits", {{"max_active", 1}, {"public_allowed", is_organizer}, {"max_players", is_organizer ? 256 : 32}}},
        {"organized",
            {{{"event_id", "cup"}, {"display_name", "Coupe du quartier"}, {"status", "ACTIVE"}, {"member_count", 12}},
                {{"event_id", "old"}, {"display_name", "Chez Mamie"}, {"status", "ENDED"}, {"member_count", 18},
                    {"qualified", 16}}}}};
    // The other levels get a reply without these two keys, so the screen is also shown with them
    // absent.
    if (is_organizer) {
        profile["formats"] = {"ARENA", "ELIMINATION", "SWISS"};
        profile["entry_fees"] = {50, 200, 1000};
    }
    return profile;
}

static Json _mine()
{
    // The third place has an empty name, so the podium is also shown with a player whose name is
    // missing.
    const Json podium{{{"rank", 1}, {"display_name", "Papi Gérard"}}, {{"rank", 2}, {"display_name", "Awa"}},
        {{"rank", 3}, {"display_name", ""}}};
    // The tiers differ on purpose in what they bring: 100 and 500 have a reward, 1000 has a reward
    // and cash, 5000 has cash alone. The running tournament with 320 qualified players has reached
    // tier 100 and heads for 500; the ended one with 1100 has reached 1000.
    return {{"ok", true}, {"payout_tiers", {100, 500, 1000, 5000}},
        {"tier_rewards",
            {{"1000", {{"gems", 200}, {"itemId", "id_title_grand_organizer"}}},
                {"100", {{"gems", 50}, {"itemId", "id_badge_organizer"}}},
                {"500", {{"gems", 100}, {"itemId", "id_frame_organizer"}}}}},
        {"organized",
            {{{"event_id", "cup"}, {"display_name", "Coupe du quartier"}, {"status", "ACTIVE"}, {"member_count", 412},
                 {"max_players", 1000}, {"qualified", 320}, {"qualified_live", true}, {"same_device", 3},
                 {"next_tier", 500}, {"payout_tier", 100}, {"payout_at", _in_hours(70)}, {"stake", _stake()},
                 {"can_propose_sponsor", true}},
                {{"event_id", "old"}, {"display_name", "La grande nuit du double six"}, {"status", "ENDED"},
                    {"member_count", 1204}, {"qualified", 1100}, {"payout_tier", 1000}, {"podium", podium},
                    {"payouts",
                        {{{"tier", 100}, {"gems", 50}, {"item_id", "id_badge_organizer"}, {"status", "PAID"}},
                            {{"tier", 500}, {"status", "HELD"}}}},
                    {"payout_at", _in_hours(20)},
                    {"cash", {{{"tier", 1000}, {"amount_fcfa", 5000}, {"status", "TO_PAY"}}}},
                    {"sponsor", {{"name", "Chez Tantie Rose"}, {"status", "ACCEPTED"}}}}}},
        {"joined",
            {{{"event_id", "cup2"}, {"display_name", "Dimanche chez Mamie"}, {"status", "ACTIVE"},
                 {"organizer_name", "Awa"}, {"my_rank", 3}, {"my_score", 14}, {"stake", _stake()}},
                {{"event_id", "cup3"}, {"display_name", "Les Cousins du Six"}, {"status", "UPCOMING"},
                    {"organizer_name", "Tonton Bakary"}}}},
        {"cash_payouts", {{"tiers", {{"1000", 5000}, {"5000", 25000}}}}},
        {"partner_application", {{"visible", true}, {"can_apply", true}}}};
}

static Json _preview(Json community)
{
    // A preview is an event with two more keys; the id then appears both as "id" and as
    // "event_id".
    Json tournament = _event(std::move(community));
    tournament["event_id"] = "cup";
    tournament["status"] = "ACTIVE";
    return {{"ok", true}, {"tournament", tournament}};
}

static Json _bracket(const char* phase)
{
    // The phase alone varies. Arena pages get this Swiss bracket too, with an empty phase.
    return {{"ok", true},
        {"bracket",
            {{"format", "SWISS"}, {"round_minutes", 30}, {"phase", phase}, {"checkin_opens_at", _in_hours(1)},
                {"starts_at", _in_hours(0.2)}, {"checked_in_count", 9}, {"round", 2}, {"total_rounds", 4},
                {"round_ends_at", _in_hours(0.4)}, {"in_bracket", true},
                {"my_match", {{"outcome", ""}, {"opponent_id", "awa"}, {"opponent_name", "Awa"}}}, {"my_points", 3},
                {"standings",
                    {{{"rank", 1}, {"display_name", "Papi Gérard"}}, {{"rank", 2}, {"display_name", "Awa"}}}}}}};
}

/// Shows the share card in the middle of the screen.
static std::unique_ptr<Control> _card(const TournamentShareCard::Data& data)
{
    auto screen = std::make_unique<Control>();
    screen->place(anchors::FULL);
    auto& view = screen->add<InterfaceView>();
    view.place(anchors::FULL);
    // The content has exactly the card's own size, while the view around it fills the screen.
    view.set_content_size(Vec2(TournamentShareCard::WIDTH, TournamentShareCard::HEIGHT));
    view.content().add_child(TournamentShareCard::build(data));
    return screen;
}

void open_gallery_tournaments(Tree& tree)
{
    using Replies = std::map<std::string, Json>;
    // Takes a function instead of finished replies, because it runs at each opening: times made in
    // it count from then, and it can also set the pending code or event that the screen reads. The
    // scene's name is copied into a string, since the registered function outlives this call.
    const auto add = [&tree](const std::string& name, std::string_view scene, std::function<Replies()> replies) {
        scenes::add("scenes/test/tournament_" + name, [&tree, scene = std::string(scene), replies] {
            auto& back_end = tree.root().add<PreparedBackEnd>();
            back_end.replies = replies();
            // Has to come before the screen is built, so that its first calls already reach the
            // prepared replies.
            tree.provide_service<BackendTransport>(back_end);
            // Fills the manager at once, without waiting for a call. Scenes without a prepared
            // list leave the manager as it is.
            if (const auto events = back_end.replies.find("rpc_events_list"); events != back_end.replies.end())
                service<EventManager>().apply_remote_list(events->second["events"]);
            return scenes::build(scene);
        });
    };
    for (const char* level : {"NONE", "FRIENDS", "ORGANIZER"})
        add("create_" + lower(level), TournamentCreateDoor::SCENE,
            [level] { return Replies{{"rpc_community_tournament_profile", _profile(level)}}; });
    // Derives the list of events from the reply itself, so that each tournament in it also has an
    // event with the same id and name. The reply is held by value; later changes to the variable
    // that was passed don't reach scenes that are already registered.
    const auto add_mine = [add](const std::string& name, Json mine) {
        add("mine" + name, MyTournamentsDoor::SCENE, [mine] {
            Json events = Json::array();
            for (const char* list : {"organized", "joined"})
                for (const Json& tournament : list_in(mine, list)) {
                    Json event = _event(_community("ARENA"));
                    event["id"] = tournament["event_id"];
                    event["community"]["is_organizer"] = list == std::string_view("organized");
                    event["display_name"] = tournament["display_name"];
                    // An active tournament keeps the times of _event, from -2 to +22 hours. An
                    // upcoming one starts in 20 hours, still before its end at 22; any other ended
                    // an hour ago, after its start.
                    if (tournament["status"] != "ACTIVE")
                        event[tournament["status"] == "UPCOMING" ? "starts_at" : "ends_at"] =
                            _in_hours(tournament["status"] == "UPCOMING" ? 20 : -1);
                    events.push_back(event);
                }
            return Replies{
                {"rpc_community_tournament_mine", mine}, {"rpc_events_list", {{"ok", true}, {"events", events}}}};
        });
    };
    // Built once, while the scenes are registered, so the payout times in it count from then. The
    // steps below cut this one value down further and further; their order matters.
    Json mine = _mine();
    add_mine("", mine);
    // Drops the running tournament, which leaves the ended one.
    mine["organized"].erase(0);
    add_mine("_over", mine);
    // Now nothing is organized, and the two joined tournaments remain.
    mine["organized"] = Json::array();
    add_mine("_joined", mine);
    mine = {{"ok", true}, {"payout_tiers", {100, 500, 1000, 5000}},
        {"organized",
            {{{"event_id", "cup"}, {"display_name", "La grande nuit du double six des cousins"}, {"status", "ACTIVE"},
                {"member_count", 12}, {"max_players", 32}, {"qualified", 5}, {"next_tier", 100}}}}};
    add_mine("_one", mine);
    // Goes on from the "_one" reply: the same tournament, not yet started, with a sponsor and a
    // partner application that both wait for an answer.
    mine["organized"][0].update(
        {{"status", "UPCOMING"}, {"sponsor", {{"name", "Chez Tantie Rose"}, {"status", "PENDING"}}}});
    mine["partner_application"] = {{"visible", true}, {"status", "PENDING"}};
    add_mine("_asked", mine);
    // The refusal is in the body; the transport still answers with status 200. Without any lists,
    // the derived list of events is empty.
    add_mine("_offline", {{"ok", false}, {"error", "offline"}});
    // A successful reply without any lists. It bypasses add_mine, so a call for the events gets
    // "server_error".
    add("mine_none", MyTournamentsDoor::SCENE,
        [] { return Replies{{"rpc_community_tournament_mine", {{"ok", true}}}}; });
    add("join", TournamentJoinDoor::SCENE, [] {
        // Runs before the screen is built, which therefore finds the code already waiting.
        TournamentJoinDoor::pending_code = "MARE42";
        Json community = _community("ARENA");
        community["is_member"] = false;
        return Replies{{"rpc_community_tournament_resolve_code", _preview(community)}};
    });
    // With no replies at all, each call is answered with "server_error".
    add("join_empty", TournamentJoinDoor::SCENE, [] { return Replies(); });
    const auto add_page = [add](const std::string& name, const char* format, const char* phase, Json more) {
        add("page_" + name, EventDetailDoor::SCENE, [=] {
            EventDetailDoor::pending_event_id = "cup";
            Json community = _community(format);
            // Keys in `more` replace those of the usual community and the rest stays, so each page
            // states just its differences.
            community.update(more);
            return Replies{{"rpc_events_list", {{"ok", true}, {"events", {_event(community)}}}},
                {"rpc_community_bracket", _bracket(phase)}};
        });
    };
    add_page("arena", "ARENA", "", Json::object());
    add_page("visitor", "ARENA", "", {{"is_member", false}});
    add_page("organizer", "ARENA", "", {{"is_organizer", true}, {"visibility", "PRIVATE"}});
    add_page("checkin", "SWISS", "CHECKIN", Json::object());
    add_page("running", "SWISS", "RUNNING", Json::object());
    // The winner's id "me" is the one that PreparedBackEnd reports for the player, so this podium
    // has the player in first place.
    add_page("over", "ARENA", "",
        {{"podium",
            {{{"rank", 1}, {"item_id", "id_title_tournament_champion"}, {"user_id", "me"}},
                {{"rank", 2}, {"item_id", "id_title_tournament_runner_up"}}}}});
    const TournamentShareCard::Data usual{.name = "Coupe du quartier",
        .organizer = "Maïmouna D.",
        .dates = "Du sam. 5 déc. à 18h00\nau dim. 6 déc. à 20h00",
        .code = "MARE42",
        .link = "https://example.com/tournoi/?c=MARE42",
        .color = Color::hex("#ff5c8a"),
        .access = "Ouvert à tous",
        .table = "Tables de 2 joueurs",
        .sponsors = {},
        .partner_banner_ref = ""};
    scenes::add("scenes/test/tournament_card", [usual] { return _card(usual); });
    // The function owns a copy, so the other card keeps its values. Its changes last from one
    // opening to the next, but they set the same values again.
    scenes::add("scenes/test/tournament_card_full", [data = usual]() mutable {
        data.name = "La grande nuit du double six des cousins";
        data.sponsors = {"Chez Tantie Rose", "Boulangerie du Marché", "Garage Bakary et Fils"};
        data.color = Color::hex("#2bd9c6");
        return _card(data);
    });
}
