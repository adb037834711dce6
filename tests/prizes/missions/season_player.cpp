/*
 * Plays a season in fast motion: the device's services and a back end share one process, and the
 * code moves the clock itself. live() goes day by day: it signs in, plays the planned matches,
 * then spins the wheel and collects rewards. Its matches run on the device alone in _play, and
 * _note_end hands the result to the back end's modules, whereas play_online sends requests and
 * lets the back end run the match. Both clear ranking and release match afterwards, as the next
 * match relies on that. The counter _asked gives matches and spins distinct ids.
 */
#include "tests/prizes/missions/season_player.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/calls/reading.h"
#include "game/ludo/rules/rule_engine.h"
#include "game/prizes/missions/mission_event_tracker.h"
#include "game/prizes/missions/mission_manager.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/season/season_manager.h"
#include "game/shared/goods/event_plan.h"
#include "server/clubs/club_weeks.h"
#include "server/economy/winnings.h"
#include "server/events/event_scores.h"
#include "server/host/host.h"

// The same seed feeds the base class and _random, so two players with equal habits and seeds draw
// the same numbers for their choices of matches, seats and sizes.
SeasonPlayer::SeasonPlayer(const SeasonHabits& habits, std::uint64_t seed)
    : TablePlayer(nullptr, seed),
      _habits(habits),
      _random(seed)
{
    auto back_end = std::make_shared<BackEnd>(
        ServerSettings{.is_development = true, .calls = {1e9, 1e9}, .frames = {1e9, 1e9}}); // with computer players
    open_modules(*back_end);
    network.use(back_end);
    tree.clock().set_zone_minutes(60);
    tree.provide_service<BackendTransport>(*manager);
    tree.start_service<EconomyManager>();
    tree.start_service<SeasonManager>();
    tree.start_service<BattlePassManager>();
    tree.start_service<MissionEventTracker>();
    tree.start_service<MissionManager>();
    // The back end draws its dice from _cup, which is built the same way for each player, whatever
    // the seed.
    _back_end().provide<DiceCup>(_cup);
    // Without a wait after each roll, a match needs far fewer steps of the tree, which keeps _play
    // well within its limit.
    turns->DICE_ROLL_ANIMATION_WAIT_SECONDS = 0;

    const auto add_people = [&](std::vector<std::string>& people, const char* name, int count) {
        for (int i = 0; i < count; i++)
            people.push_back(_back_end().part<Accounts>().create({"email", name + std::to_string(i)}));
    };
    _back_end().calls.together([&] {
        // A match for four needs three different opponents, so three friends are just enough, and
        // they are the same ones each time. A second phone is a single opponent.
        add_people(_strangers, "stranger", habits.has_second_phone ? 1 : habits.meets_friends ? 3 : 30);
        // The player is a member too, so a club of 5 needs 4 mates. A club_size of 0 gives max(0,
        // -1) = 0 mates.
        add_people(_mates, "mate", std::max(0, habits.club_size - 1));
        add_people(_regulars, "regular", 10);
        return Reply();
    });
}

template <class T> T SeasonPlayer::_done(const Task<T>& task)
{
    // Gives the task up to 1000 steps of 0.05 seconds, which is 50 seconds on the tree's clock. If
    // it isn't done by then, the expectation fails and a default value is returned, so that the
    // caller can go on without reading a missing result.
    for (int i = 0; task.is_running() && i < 1000; i++)
        tree.step(0.05);
    EXPECT_TRUE(task.is_done());
    if constexpr (!std::is_void_v<T>)
        return task.is_done() ? task.result() : T();
}

Json SeasonPlayer::_ask(const char* name, const Json& with)
{
    // Serves the calls of the economy, the clubs and the events. Those of the fortune wheel have a
    // method of their own on the manager, so they don't come through here.
    return _done(manager->economy_rpc_async(name, with));
}

// ---------------------------------------------------------------------------------------------------------------------
// Days

void SeasonPlayer::live(int days)
{
    // Day 0 is a Monday, so day % 7 counts weekdays from 0 for Monday to 6 for Sunday, in the
    // order of SeasonHabits::matches.
    constexpr int FRIDAY = 4, SUNDAY = 6;
    for (int day = 0; day < days; day++) {
        const int weekday = day % 7, planned = _habits.matches[std::size_t(weekday)];
        // Idle days from Monday to Thursday are left out to save time, which doesn't shift the
        // calendar, as _wake_up sets the date from the day's number. Day 0 is kept because premium
        // and the club are set up then, and Friday to Sunday because the rivals, the computer
        // match and the chests depend on them.
        if (day > 0 && planned == 0 && weekday < FRIDAY)
            continue;
        _wake_up(day);
        // Buying and joining come after _wake_up, because both act for the signed-in user, and
        // before the first match, so that the whole season is played with them.
        if (day == 0 && _habits.has_premium)
            _buy_premium();
        if (day == 0 && _habits.club_size > 0)
            _join_club();
        if (weekday >= FRIDAY && _habits.has_rivals)
            _let_regulars_play();
        for (int i = 0; i < planned; i++)
            _play(_choose_match(weekday));
        if (weekday == SUNDAY)
            _play_computer();
        // One ad for coins and one for a spin on each day with matches. The latter comes before
        // _spin_wheel, so that the spin is used on the same day.
        if (planned > 0 && _habits.watches_ads) {
            _watch_ad({{"purpose", "COINS"}});
            _watch_ad_for_spin();
        }
        _spin_wheel();
        _claim_all();
        _claim_events();
        // Sunday is the last day of the club's week. _open_chests asks for the current week, so a
        // day later it would name the next one, and here the day's matches have already been
        // reported.
        if (weekday == SUNDAY && _habits.club_size > 0)
            _open_chests();
    }
}

void SeasonPlayer::_wake_up(int day)
{
    // MONDAY counts days since 1 January 1970, and DAY is in milliseconds.
    constexpr std::int64_t MONDAY = 20'822, DAY = 24 * 3600 * 1000;
    manager->disconnect_all(); // the game is closed overnight
    tree.step(8 * 3600);
    // Sets an absolute time, so that the time spent in matches doesn't add up over the season. Day
    // 7 gives 20'829 days and a third of a day, which is 8:00 UTC on Monday, 11 January. With a
    // zone offset of only an hour, the device and UTC agree on the date.
    tree.clock().set_unix_milliseconds((MONDAY + day) * DAY + DAY / 3);
    tree.step(61); // the back end checks once a minute which events have ended
    // play_online prints the interruptions if its match fails, so those of the night are dropped
    // first.
    interruptions.clear();
    _done(manager->authenticate_device_async());
    _done(manager->ensure_online_ready_async());
    tree.run_for(0.1);
}

void SeasonPlayer::_buy_premium()
{
    // The 500 gems are just the price of premium. They are spent at once, so the purse at the end
    // still shows only what the season brought.
    _back_end().part<Economy>().pay(manager->get_user_id(), {.gems = 500}, "test", "");
    EXPECT_TRUE(_done(service<BattlePassManager>().unlock_premium_async()).ok);
}

void SeasonPlayer::_join_club()
{
    auto& clubs = _back_end().part<Clubs>();
    std::string club_id;
    _back_end().calls.together([&] {
        // The first mate founds the club, so the loop begins with the second. A club therefore
        // needs at least one mate: club_size is either 0 or at least 2.
        club_id = clubs.create({.tag = "LUDO", .name = "Les voisins", .mode = "open", .owner_id = _mates[0]});
        for (std::size_t i = 1; i < _mates.size(); i++)
            clubs.join(club_id, _mates[i]);
        return Reply();
    });
    // Only the player joins by a request, as a device would. The mates have no device and are
    // entered on the back end directly.
    EXPECT_TRUE(bool_in(_ask("rpc_club_join", {{"group_id", club_id}}), "ok"));
}

// ---------------------------------------------------------------------------------------------------------------------
// Matches

/// Returns the weekend's cup, or the festival.
static PlannedEvent _event_now(const Clock& clock, bool is_cup)
{
    // Asks for the events of the single second that begins now.
    const auto running = planned_events(clock.unix_seconds(), clock.unix_seconds() + 1);
    // A plan with 0 days marks the cup, and another number the festival. The result of the search
    // is used unchecked, so callers must ask for the cup only from Friday to Sunday, and for the
    // festival only on the other days.
    return *std::ranges::find(running, is_cup, [](const PlannedEvent& event) { return event.plan->days == 0; });
}

SeasonPlayer::Occasion SeasonPlayer::_choose_match(int weekday)
{
    using Type = OnlineMatchType;
    constexpr int THURSDAY = 3;
    // These habits fix the kind and the size: four with the three friends, two with the second
    // phone. Nothing is drawn from _random here.
    if (_habits.meets_friends || _habits.has_second_phone)
        return {Type::PRIVATE, "", _habits.meets_friends ? 4 : 2};
    const bool is_weekend = weekday > THURSDAY;
    // The order of the array matters: from Friday on only the first two kinds are drawn, so half
    // of the matches belong to the cup. On other days, each of the four kinds has a chance of one
    // in four.
    const auto kind =
        std::array{Type::EVENT, Type::QUICK, Type::PRIVATE, Type::RANKED}[_random.below(is_weekend ? 2 : 4)];
    return {kind, kind == Type::EVENT ? _event_now(tree.clock(), is_weekend).id() : "", _random.between(2, 4)};
}

void SeasonPlayer::_play(const Occasion& occasion)
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::ONLINE;
    setup.online_match_type = occasion.kind;
    setup.player_count = occasion.size;
    // The seats follow from player_count, so that has to be set first. One of them is then drawn
    // for the player, which spreads any advantage of a seat over the season.
    const Seats seats = setup.get_active_players();
    setup.local_seat = seats[_random.between(0, occasion.size - 1)];
    turns->online = false; // no server decides
    match = &tree.root().add<HeadlessMatch>();
    match->set_seed(_random.next());
    match->board.setup(seats);
    turns->setup(match->dice, match->board);
    turns->start_new_game();
    // Time moves on only if no move could be made. The limit of 100'000 rounds keeps a match that
    // is stuck from hanging the test.
    for (int i = 0; i < 100'000 && ranking.empty(); i++) {
        if (!_move())
            tree.step(0.05);
        _tell_of_barriers();
    }
    ASSERT_FALSE(ranking.empty());
    const bool has_won = ranking[0] == setup.local_seat;
    matches++;
    wins += has_won;
    match->queue_free();
    match = nullptr;
    // A ranking left over from this match would end the loop of the next one before its first
    // move.
    ranking.clear();
    _note_end(manager->get_user_id(), occasion, has_won);
    // _note_end has just used _asked for this match, so the id must be rebuilt before the mates'
    // matches raise the counter. Doubling is asked for only if the match paid any coins.
    if (const std::string id = "match-" + std::to_string(_asked);
        _habits.watches_ads && _back_end().part<Winnings>().coins_of(manager->get_user_id(), id) > 0)
        _watch_ad({{"purpose", "MATCH_DOUBLE"}, {"match_id", id}});
    // club_active includes the player, so 5 means four mates with a match of their own each. In a
    // match for four, a mate wins with a chance of one in four. club_active must not exceed
    // club_size, or _mates would be too short.
    for (int i = 0; i + 1 < _habits.club_active; i++)
        _note_end(_mates[std::size_t(i)], occasion, _random.below(std::uint32_t(occasion.size)) == 0);
    _claim_all();
}

/// Makes the next move of the seat whose turn it is. Returns false if nothing can be done yet.
bool SeasonPlayer::_move()
{
    // play_online calls this before the back end's match has begun, so match may still be null.
    if (!match || turns->state() == TurnState::GAME_OVER)
        return false;
    if (turns->can_local_player_roll()) {
        turns->request_roll();
        return true;
    }
    if (!turns->can_local_player_select())
        return false;
    const int seat = turns->active_player();
    // Other seats then move at random, which makes the player win nearly always, though not
    // surely.
    const bool loses_on_purpose = _habits.has_second_phone && seat != service<GameSetup>().local_seat;
    const auto choice = AiStrategy::choose_die_and_pawn(
        loses_on_purpose ? AiDifficulty::RANDOM : AiDifficulty::HEURISTIC, seat, match->board.all_pawns,
        turns->dice_pool(), turns->locked_pawn_ids(), turns->double_six_active_this_turn(), turns->rules(), _random);
    // False if there is no choice or the move is refused. The caller then lets time pass and tries
    // again.
    return choice && turns->set_active_pawn(choice->pawn.id) && turns->apply_die_to_active_pawn(choice->die_id);
}

/// Emits changes of barriers. Usually, the board does this when it shows them.
void SeasonPlayer::_tell_of_barriers()
{
    for (int seat = 0; match && seat < BoardConfig::PLAYER_COUNT; seat++) {
        Ids standing, created, dissolved;
        // Two pawns on one cell make one barrier, so a cell is added only once. Pawns off the ring
        // have a negative index and are passed over.
        for (const Pawn& pawn : match->board.all_pawns)
            if (const int cell = RuleEngine::get_ring_index(pawn); pawn.player == seat && cell >= 0
                && !standing.contains(cell) && RuleEngine::is_barrier_at(cell, match->board.all_pawns, turns->rules()))
                standing.add(cell);
        Ids& former = _barriers[std::size_t(seat)];
        for (const int cell : standing)
            if (!former.contains(cell))
                created.add(cell);
        for (const int cell : former)
            if (!standing.contains(cell))
                dissolved.add(cell);
        former = standing;
        // This runs after each round of the loop, so an unchanged set must stay silent, or the
        // same barrier would be reported again and again. If cells 5 and 20 were held and now 5
        // and 31 are, 31 is created and 20 dissolved.
        if (!created.empty() || !dissolved.empty())
            events->barrier_set_changed.emit(seat, created, dissolved);
    }
}

/// Reports the match to all modules of the back end. The other players left before the end, as their rewards don't
/// matter.
void SeasonPlayer::_note_end(const std::string& user_id, const Occasion& occasion, bool has_won)
{
    constexpr int TURNS = 40;
    const std::int64_t now = tree.clock().unix_milliseconds();
    // Matches of an event are reported as "quick" too. Only event_id tells them apart.
    const char* mode = occasion.kind == OnlineMatchType::PRIVATE ? "private"
        : occasion.kind == OnlineMatchType::RANKED               ? "ranked"
                                                                 : "quick";
    MatchFacts facts{.id = "match-" + std::to_string(++_asked), .mode = mode};
    facts.event_id = occasion.event_id;
    facts.size = occasion.size;
    facts.began_at_ms = now - 600'000;
    facts.ended_at_ms = now;
    // The reported seat is 0 wherever the player sat on the device; what counts here is the place.
    facts.players.push_back({.user_id = user_id, .seat = 0, .place = has_won ? 1 : 2, .turns = TURNS});
    for (int seat = 1; seat < occasion.size; seat++) {
        // Moves the next stranger to the front, so no opponent appears twice in a match as long as
        // there are enough strangers, and the following match goes on with others.
        std::ranges::rotate(_strangers, _strangers.begin() + 1);
        facts.players.push_back({.user_id = _strangers[0],
            .seat = seat,
            .place = !has_won && seat == 1 ? 1 : 2,
            .turns = TURNS,
            .left_because = "left"});
    }
    // Puts the winner first. The others share second place, so their order has no meaning.
    std::ranges::sort(facts.players, {}, &MatchFacts::Player::place);
    _back_end().calls.together([&] {
        for (MatchExtra* extra : _back_end().all<MatchExtra>())
            extra->ended(facts);
        return Reply();
    });
}

void SeasonPlayer::play_online(bool is_private)
{
    const int size = _random.between(2, 4);
    if (is_private) {
        // The room is created with computer players allowed, so the match can start at once
        // without waiting for people.
        const auto room = _done(manager->json_rpc_async("rpc_create_private_match", {{"size", size}, {"bots", true}}));
        _done(manager->join_match_by_id_async(text_in(room.raw, "matchId")));
        manager->send_start_now();
    } else
        _done(manager->find_quick_match_async(size));
    for (int i = 0; i < 20'000 && !is_done(); i++) {
        tree.step(0.2);
        _move();
        _tell_of_barriers();
        // Lets messages under way arrive in steps of a millisecond, so that the next move is
        // chosen from the state both sides agree on.
        while (!network.is_quiet())
            tree.step(0.001);
    }
    ASSERT_FALSE(ranking.empty()) << interruptions;
    matches++;
    // The back end assigns the seat here, so it is read from the manager rather than from
    // GameSetup. The back end ran the match itself, so _note_end isn't called.
    wins += ranking[0] == manager->local_seat;
    match->queue_free();
    match = nullptr;
    ranking.clear();
    _done(manager->leave_match_async());
    _claim_all();
}

void SeasonPlayer::_play_computer()
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    // No board is set up: the two events stand for a whole match with seats 0 and 2. It isn't
    // added to matches or wins, nor reported by _note_end.
    events->match_context_started.emit(setup.mode, setup.win_mode(), 2, Seats{0}, Seats{2});
    events->match_context_ended.emit(Seats{0, 2}, 1, 0, 0, 30);
}

void SeasonPlayer::_let_regulars_play()
{
    const PlannedEvent cup = _event_now(tree.clock(), true);
    const EventScoring scoring{cup.id(), cup.starts_at, cup.ends_at, cup.plan->points_per_win};
    _back_end().calls.together([&] {
        // Each regular wins as many matches a day as the cup counts, so the player can at best
        // draw level with their points.
        for (const std::string& user_id : _regulars)
            for (int i = 0; i < cup.plan->max_counted_matches_per_day; i++) {
                MatchFacts facts{.began_at_ms = tree.clock().unix_milliseconds()};
                facts.players = {{.user_id = user_id, .place = 1, .turns = 40}, {.user_id = _strangers[0], .place = 2}};
                // Counts the points directly instead of calling _note_end, so the other modules
                // don't hear of these matches. An empty text means that the match was counted.
                EXPECT_EQ(_back_end().part<EventScores>().count(scoring, facts, user_id), "");
            }
        return Reply();
    });
}

// ---------------------------------------------------------------------------------------------------------------------
// Rewards

static constexpr char WHEEL[] = "daily_wheel";

void SeasonPlayer::_spin_wheel()
{
    const auto ask = [&](const char* name, const Json& with) {
        return _done(manager->fortune_wheel_rpc_async(name, with));
    };
    // Spins until none are left, including those earned by ads. Any answer without a transaction
    // ends the loop, and the test fails if the reason isn't NO_SPINS.
    for (;;) {
        const Json spun =
            ask("rpc_fortune_wheel_spin", {{"wheel_id", WHEEL}, {"request_id", "spin-" + std::to_string(++_asked)}});
        const std::string id = text_in(dictionary_in(spun, "transaction"), "transactionId");
        if (id.empty()) {
            EXPECT_EQ(text_in(spun, "error"), "NO_SPINS");
            return;
        }
        // A spin only opens a transaction; its prize has to be claimed in a second call.
        const Json claimed = ask("rpc_fortune_wheel_claim", {{"claims", {{{"transaction_id", id}}}}});
        EXPECT_EQ(claimed["claimed"].size(), 1u);
    }
}

void SeasonPlayer::_watch_ad(const Json& purpose)
{
    // The nonce ties the two calls together: the second one completes just the ad that the first
    // one began.
    const std::string nonce = text_in(_ask("rpc_economy_ad_begin", purpose), "nonce");
    EXPECT_TRUE(bool_in(_ask("rpc_economy_ad_complete", {{"nonce", nonce}}), "ok"));
}

void SeasonPlayer::_watch_ad_for_spin()
{
    const Json begun = _done(manager->fortune_wheel_rpc_async("rpc_fortune_wheel_ad_begin", {{"wheel_id", WHEEL}}));
    // Waits a second longer than the back end demands, so that rounding can't make the ad seem too
    // short.
    tree.run_for(int_in(begun, "minWatchSec") + 1);
    const Json with{{"wheel_id", WHEEL}, {"nonce", text_in(begun, "nonce")}};
    EXPECT_TRUE(bool_in(_done(manager->fortune_wheel_rpc_async("rpc_fortune_wheel_ad_complete", with)), "ok"));
}

void SeasonPlayer::_claim_all()
{
    auto& missions = service<MissionManager>();
    for (const auto& progress : missions.get_active_missions())
        if (progress.is_claimable())
            EXPECT_TRUE(_done(missions.claim_reward_async(progress.mission->id)).ok) << progress.mission->id;
    auto& pass = service<BattlePassManager>();
    // The answers for the pass aren't checked. This runs after each match, and often there is no
    // new tier to claim.
    if (pass.get_current_tier_index() > 0)
        _done(pass.claim_all_rewards_async());
    if (pass.get_prestige_state().claimable > 0)
        _done(pass.claim_prestige_async());
}

/// Claims all tiers that were reached, and the prizes for high ranks.
void SeasonPlayer::_claim_events()
{
    const Json state = _ask("rpc_economy_state"), list = _ask("rpc_events_list");
    for (const Json& grant : list_in(state, "grants"))
        EXPECT_TRUE(bool_in(_ask("rpc_economy_claim_grant", {{"grant_id", grant["grantId"]}}), "ok"));
    const Json& scores = dictionary_in(dictionary_in(state, "economy"), "events");
    for (const Json& event : list_in(list, "events")) {
        const Json& own = dictionary_in(scores, text_in(event, "id"));
        const auto claimed = texts_in(own, "claimed");
        for (const Json& reward : list_in(event, "rewards")) {
            const std::string tier = text_in(reward, "tier_id");
            // This runs on each day that is lived, so tiers claimed earlier must be skipped, as
            // each claim is expected to succeed. With a score of 50, tiers at 20 and 50 points are
            // due, but not one at 60.
            if (int_in(own, "score") >= int_in(reward, "points_required")
                && std::ranges::find(claimed, tier) == claimed.end())
                EXPECT_TRUE(
                    bool_in(_ask("rpc_economy_claim_event", {{"event_id", event["id"]}, {"tier_id", tier}}), "ok"));
        }
    }
}

void SeasonPlayer::_open_chests()
{
    const std::string week = std::to_string(_back_end().part<ClubWeeks>().this_week());
    for (const char* tier : {"bronze", "silver", "gold"}) // only those that were reached succeed
        _ask("rpc_club_claim_chest", {{"week", week}, {"tier", tier}});
}

int SeasonPlayer::_in_books(const char* column, const char* place)
{
    // The column is an SQL expression, which can't be bound as a parameter, so it is pasted into
    // the text and must be a constant from the code. The user and the place are bound.
    return _back_end()
        .database
        .first<int>(fmt::format("SELECT {} FROM ledger WHERE user_id = $1 AND place = $2", column),
            manager->get_user_id(), place)
        .value_or(0);
}
