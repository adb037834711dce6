/*
 * Lets four computer players finish three whole matches and checks each spoken line against the
 * board as it is shown. A witness gathers facts from the game events, such as who rolled, moved or
 * lost a pawn, and also reveals the dice, as no heads-up display is present. When the commentator
 * speaks, the check is deferred to the end of the frame and compares the line with those facts and
 * the shown pawns. The test also measures how much of the time is filled with talk.
 */
#include "game/ludo/match/ai_controller.h"
#include "game/ludo/rules/rule_engine.h"
#include "tests/table/commentary/booth.h"

using enum PawnState;

namespace {

/// Knows what the board shows, and checks whether a line fits.
class Witness : public Object {
public:
    explicit Witness(Booth& booth) : _booth(booth)
    {
        auto& events = service<GameEvents>();
        events.dice_rolled.connect(this, [this](int a, int b) { _show_dice(a, b); });
        events.dice_outcome.connect(this, [this](int seat, const DieValues& values) {
            _roller = seat;
            // The higher number goes first, as in the ids of the situations: a 2 and a 5 become
            // "52", which fits "des_52".
            _dice = fmt::format("{}{}", std::max(values[0], values[1]), std::min(values[0], values[1]));
        });
        events.capture_impact.connect(this, [this](const ShownPawn& victim) {
            _victim = victim.player;
            _losses[std::size_t(victim.player)]++;
        });
        events.pawn_advanced.connect(this, [this](const ShownPawn& pawn, PawnState from) {
            _mover = pawn.player;
            if (from == MAISON)
                _last_out = pawn.id;
            if (pawn.state == HOME_LANE)
                _last_in_lane = pawn.id;
        });
        // The witness outlives the single match, so the losses have to start again from zero with
        // each new one.
        events.match_context_started.connect(this, [this] { _losses = {}; });
    }

    bool confirms(const std::string& situation, const std::string& line) const
    {
        // Fetched anew for each line, since open() replaces the match. The shown pawns are used
        // because the rules may already be ahead of what the players see.
        const auto& pawns = _booth.match->pawns().shown_pawns();
        const auto home = [&](int seat) { return RuleEngine::count_finished_pawns(seat, pawns); };
        const auto state = [&](int id) { return pawns.find(id)->state; };
        if (situation.starts_with("des_"))
            return situation == "des_" + _dice;
        // Waiting for a six is only true if the seat whose dice were last revealed has no pawn on
        // the ring or in its lane.
        if (situation == "de_attente_six")
            return std::ranges::none_of(pawns, [&](const Pawn& pawn) {
                return pawn.player == _seen_roller && (pawn.state == RING || pawn.state == HOME_LANE);
            });
        if (situation.starts_with("sortie"))
            return state(_last_out) != MAISON;
        if (situation == "couloir")
            return state(_last_in_lane) == HOME_LANE || state(_last_in_lane) == FINI;
        if (situation == "capture_repetee")
            return _losses[std::size_t(_victim)] >= 3;
        // The plain id stands for the first pawn at home. For the others the last character gives
        // the number, so "arrivee_3" requires '3' - '0' = 3 pawns.
        if (situation == "arrivee" || situation == "arrivee_2" || situation == "arrivee_3")
            return home(_mover) == (situation == "arrivee" ? 1 : situation.back() - '0');
        if (situation == "duel_final")
            return std::ranges::count_if(std::array{0, 1, 2, 3}, [&](int seat) { return home(seat) == 3; }) >= 2;
        // A line without a colour is too short to be checked for one: "victoire_01" has 11
        // characters, whereas "victoire_bleu_01" has 16 and must name the seat that moved last.
        if (situation == "victoire")
            return home(_mover) == 4 && (line.size() < 12 || line.find(_color(_mover)) != line.npos);
        // Each seat that the line does not name must score less than the named one, so a tie for
        // the lead makes the line false.
        if (situation == "leader")
            return std::ranges::all_of(std::array{0, 1, 2, 3},
                [&](int seat) { return line.find(_color(seat)) != line.npos || _score(seat) < _leading(line); });
        // Other situations are accepted without a check.
        return true;
    }

private:
    /// Emits the same signal as the heads-up display.
    Task<> _show_dice(int a, int b)
    {
        co_await seconds(0.7);
        // Updated just before the signal, because the commentator may answer it at once. Until
        // then _seen_roller still means the seat whose dice are visible, while _roller may already
        // be the next.
        _seen_roller = _roller;
        service<GameEvents>().dice_revealed.emit(a, b);
    }
    static std::string _color(int seat)
    {
        static constexpr const char* COLORS[] = {"bleu", "vert", "rouge", "jaune"};
        return COLORS[seat];
    }
    int _score(int seat) const
    {
        int score = 0;
        // A pawn with progress -1 adds nothing, and one on its first square, with progress 0, adds
        // 1.
        for (const Pawn& pawn : _booth.match->pawns().shown_pawns())
            score += pawn.player == seat ? pawn.progress + 1 : 0;
        return score;
    }
    int _leading(const std::string& line) const
    {
        for (int seat = 0; seat < 4; seat++)
            if (line.find(_color(seat)) != line.npos)
                return _score(seat);
        // If no colour is named, no seat can score below 0, so such a "leader" line is refused.
        return 0;
    }

    Booth& _booth;
    int _roller = 0, _seen_roller = 0, _victim = 0, _mover = 0;
    int _last_out = -1, _last_in_lane = -1;
    std::string _dice;
    std::array<int, 4> _losses{};
};

}

using Commentary = Booth;

TEST_F(Commentary, EveryLineIsTrue)
{
    setup->mode = GameSetup::VS_COMPUTER;
    setup->player_types.fill(GameSetup::AI);
    setup->ai_difficulties.fill(AiDifficulty::GREEDY);
    setup->rules.win_format = WinFormat::FULL_RANKING;
    Witness witness(*this);
    int count = 0;
    double talked = 0, played = 0; // in seconds
    voice->spoke.connect(&witness, [&](const std::string& situation, const std::string& line) {
        // The deferred check keeps copies of both strings, as the references may be gone by then.
        count++;
        // The line can only be checked at the end of the frame, when all of its events are known.
        tree.defer(witness, [&witness, situation, line] { EXPECT_TRUE(witness.confirms(situation, line)) << line; });
    });
    bool is_over = false;
    service<GameEvents>().game_over.connect(&witness, [&] { is_over = true; });
    for (std::uint64_t seed = 1; seed <= 3; seed++) {
        is_over = false;
        open();
        // Seeds are set after open(), since they belong to the new match. With both the dice and
        // the computer players seeded, a failure can be repeated.
        match->dice().set_seed_value(seed);
        match->find<AiController>("AiController")->set_seed(seed);
        // At 0.04 seconds a frame, a match is given up after 8000 seconds of game time.
        for (int frame = 0; frame < 200'000 && !is_over; frame++) {
            tree.step(0.04);
            played += 0.04;
            talked += voice->is_speaking() ? 0.04 : 0;
        }
        EXPECT_TRUE(is_over);
    }
    EXPECT_GT(count, 300);
    EXPECT_LT(talked, played / 4) << "the commentator must leave time for the players' own voices";
}
