/*
 * Plays online matches without a screen, with several game clients against one back end. Each
 * player has a tree of their own, whose events are written to `ranking`, `interruptions`, `course`
 * and `rejections` for the tests to compare. When a match starts, `_sit_down` builds the board
 * from the start message; until then `act` does nothing. After that, a test calls `act` again and
 * again and steps the table in between, so that messages travel.
 */
#include "tests/connections/online/match_table.h"
#include "game/ludo/rules/as_json.h"

TablePlayer::TablePlayer(TablePlayer* other, std::uint64_t seed) : OnlineDevice(other), _random(seed)
{
    manager = &tree.start_service<NetworkManager>();
    tree.provide_service<MatchServer>(*manager);
    tree.provide_service<FreestyleSessions>(_arsenal);
    events = &service<GameEvents>();
    turns = &service<TurnManager>();
    events->net_match_started.connect([this] { _sit_down(); });
    events->net_connection_lost.connect([this] {
        if (!match) // in the lobby, its screen reports it
            interruptions += "connection lost\n";
    });
    events->game_over.connect([this](const Seats& places) { ranking = places; });
    events->net_intent_rejected.connect([this] { rejections++; });
    // Rolls, moves and turns go into one text in the order of their arrival. Two players have the
    // same course only if nothing was lost, repeated or swapped for one of them.
    events->net_roll_result.connect(
        [this](const Json& roll) { course += fmt::format("{}{} ", int_in(roll, "a"), int_in(roll, "b")); });
    events->net_move_applied.connect([this](const Json& move) {
        course += fmt::format("{}:{} ", int_in(move, "pawnId"), to_text(list_in(move, "dieIds")));
    });
    events->net_turn_changed.connect([this](int, int next) { course += fmt::format("\n{}. ", next); });
    events->connection_lost.connect([this] { interruptions += "connection lost\n"; });
    events->ejected_from_match.connect([this] { interruptions += "ejected\n"; });
}

// Runs as a coroutine: during the wait for `loading`, `match` is still null and the rest of the
// table goes on. The start message is read after the wait.
Task<> TablePlayer::_sit_down()
{
    if (loading > 0)
        co_await seconds(loading);
    auto& setup = service<GameSetup>();
    const Json start = manager->last_match_start();
    setup.mode = GameSetup::ONLINE;
    setup.local_seat = manager->local_seat;
    setup.player_count = int(list_in(start, "activePlayers").size());
    setup.online_match_type = manager->match_kind;
    setup.online_server_defers_moves = bool_in(start, "deferredMoves");
    turns->online = true;
    turns->preferences.validate_moves_enabled = _random.below(2) == 0; // only matters in private rooms
    match = &tree.root().add<HeadlessMatch>();
    match->board.setup(setup.get_active_players());
    // Pawns and active player come from the start message rather than from a fresh board, so a
    // match that is already under way can be opened too.
    match->board.apply_scenario(pawns_in(start, "allPawns"));
    turns->setup(match->dice, match->board);
    match->add<NetworkController>().setup(*turns);
    turns->start_from_scenario(int32_in(start, "activePlayer"));
    if (!setup.spectate_live.empty())
        turns->restore_live_state(setup.spectate_live);
    // Must stay last: the board, the turns and the controller have to be ready before they receive
    // messages of the match.
    manager->release_gameplay_messages();
}

void TablePlayer::act()
{
    tree.make_current();
    if (!match || turns->state() == TurnState::GAME_OVER)
        return;
    // 0 and 1 send a random selection, 2 and 3 a roll, whether or not it is allowed: 4 calls in
    // 100. The regular action still follows in the same call.
    const int mischief = _random.between(0, 99);
    if (mischief < 2)
        manager->send_select(_random.between(-1, 20), _random.between(-1, 16));
    else if (mischief < 4)
        manager->send_roll(false);
    // Items come first, as an open question about one has to be answered before the turn goes on.
    if (turns->arsenal() && _use_items())
        return;
    if (turns->can_local_player_roll())
        return turns->request_roll();
    // Taken back in one of four cases at most; if nothing could be undone, the turn goes on below.
    if (turns->can_undo() && _random.below(4) == 0 && turns->undo_moves_from(_random.between(0, 2)))
        return;
    if (turns->validate_turn())
        return;
    if (!turns->can_local_player_select())
        return;
    const auto choice = AiStrategy::choose_die_and_pawn(AiDifficulty::RANDOM, turns->active_player(),
        match->board.all_pawns, turns->dice_pool(), turns->locked_pawn_ids(), turns->double_six_active_this_turn(),
        turns->rules(), _random);
    // Passes if there is no choice, and also if the chosen pawn can't be activated.
    if (choice && turns->set_active_pawn(choice->pawn.id))
        turns->apply_die_to_active_pawn(choice->die_id);
    else
        turns->freestyle_pass_turn();
}

/// Answers questions of the game, and uses an item where a computer player would. Returns false if there is nothing to
/// do.
bool TablePlayer::_use_items()
{
    // `act` has checked that there is an arsenal.
    const FreestyleSession& session = *turns->arsenal();
    if (session.pending_choice())
        return turns->freestyle_resolve_pickup("replace", _random.between(0, 1));
    if (session.pending_portal(match->board.all_pawns))
        return turns->freestyle_resolve_portal(_random.below(2) == 0);
    // Half of the time a possible mine move is left out, so that activations get their turn as
    // well.
    const auto cells = turns->freestyle_mine_move_targets();
    if (!cells.empty() && _random.below(2) == 0)
        return turns->freestyle_move_mine(cells[_random.below(std::uint32_t(cells.size()))]).ok;
    // No choice or a refused activation gives false, and `act` goes on to roll or move.
    const auto use = session.choose_activation(turns->item_turn(), AiDifficulty::GREEDY, _random);
    return use && turns->freestyle_activate(use->slot, use->target, false, use->second_target).ok;
}

// ---------------------------------------------------------------------------------------------------------------------

MatchTable::MatchTable(int people, std::uint64_t seed) : cup(seed)
{
    // Tables of up to four people share no seeds: table 2 uses 8 to 11, table 3 begins at 12.
    for (int i = 0; i < people; i++)
        add(seed * 4 + std::uint64_t(i));
    back_end().provide<DiceCup>(cup);
}

void MatchTable::settle()
{
    // The loop below steps at least once, so that what was just requested can get under way before
    // quiet is tested.
    const auto is_quiet = [](const auto& player) { return player->network.is_quiet(); };
    do
        step(0.001);
    while (!std::ranges::all_of(players, is_quiet));
}

void MatchTable::begin(const std::string& variant)
{
    meet(variant);
    players[0]->manager->send_start_now();
    step(0.05, 3);
}

void MatchTable::begin_quick()
{
    // Each search must run in the tree of its own player. All ask for a match of the same size,
    // which is full when the last one has joined.
    for (const auto& player : players) {
        player->tree.make_current();
        EXPECT_TRUE(done(*player, player->manager->find_quick_match_async(int(players.size()))));
    }
    match_id = players[0]->manager->match_id;
    // Waits at most 100 steps of 0.1 seconds.
    for (int i = 0; i < 100 && !served()->has_begun(); i++)
        step(0.1);
}
