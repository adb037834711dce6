/*
 * Plays a whole match between computer players by stepping the tree, and sums it up from the
 * signals. open() fills the shared GameSetup, seeds the dice and the computer, and starts the
 * game; run() then steps until there is a ranking or nothing more happens. The handlers connected
 * in the constructor gather the outcome meanwhile.
 */
#include "game/ludo/match/headless_match.h"
#include "engine/scene/tree.h"

HeadlessMatch::HeadlessMatch()
    : dice(add<DiceSystem>()),
      board(add<BoardModel>()),
      computer(add<AiController>()),
      _turns(service<TurnManager>())
{
    auto& events = service<GameEvents>();
    // Starting a game discards the previous outcome, so one node can play several matches in a
    // row.
    events.game_started.connect(this, [this] { _outcome = {.signature = 0xCBF29CE484222325u}; });
    events.dice_outcome.connect(this, [this](int, const DieValues& values) {
        _outcome.rolls++;
        for (const int value : values)
            _hash(value);
    });
    events.move_played.connect(this, [this](const Pawn& pawn, int value) {
        // The signature depends on the order of the hashed numbers, so the same moves in another
        // order give a different one.
        _hash(pawn.id);
        _hash(value);
    });
    events.pawn_captured.connect(this, [this] { _outcome.captures++; });
    events.turn_ended.connect(this, [this] { _outcome.turns++; });
    events.game_over.connect(this, [this](const Seats& ranking) { _outcome.ranking = ranking; });
}

void HeadlessMatch::open(const Players& players, const MatchRules& rules, std::uint64_t seed)
{
    auto& setup = service<GameSetup>();
    Seats seats;
    setup.mode = GameSetup::VS_COMPUTER;
    setup.rules = rules;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        if (const auto& player = players[std::size_t(seat)]) {
            setup.player_types[std::size_t(seat)] = GameSetup::AI;
            setup.ai_difficulties[std::size_t(seat)] = *player;
            seats.add(seat);
        }
    setup.player_count = seats.size();
    board.setup(seats);
    // The seed must be set before the game starts, or the first rolls could come from the random
    // initial state.
    set_seed(seed);
    _turns.setup(dice, board);
    computer.setup(_turns);
    _turns.start_new_game();
    computer.check_current_turn();
}

void HeadlessMatch::set_seed(std::uint64_t seed)
{
    dice.set_seed_value(seed);
    // The inverted seed keeps the computer's choices from starting with the same seed as the dice.
    computer.set_seed(~seed);
}

MatchOutcome HeadlessMatch::run()
{
    // Each step is long enough for the computer player to think and act once.
    Tree& tree = Tree::current();
    // The idle limit ends a match that waits for a person, which would otherwise loop for ever.
    // Its ranking is then still empty.
    do
        tree.step(AiController::MAX_THINK_TIME);
    while (_outcome.ranking.empty() && tree.idle_time() <= AiController::MAX_THINK_TIME);
    return _outcome;
}
