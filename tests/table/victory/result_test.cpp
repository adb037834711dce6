/*
 * Checks how the events of a match become highlights, and how these, the setup and the final
 * ranking decide the level and texts of the result. The tests send events to the collector
 * directly, without a board, then ask it for cards and counts or pass it to the function that
 * resolves the result. The collector keeps its counts until it is reset or another match begins,
 * so the order of events within a test matters.
 */
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/open.h"
#include "game/table/victory/match_highlights.h"
#include "game/table/victory/victory_result.h"
#include <gtest/gtest.h>

namespace {

struct VictoryResultTest : testing::Test {
    VictoryResultTest()
    {
        open_match(tree);
        // The match services have to be open first, since the collector listens to the events that
        // they provide.
        highlights.attach(events());
    }
    GameEvents& events() { return service<GameEvents>(); }
    void capture(int victim, int captor, int times = 1)
    {
        for (int i = 0; i < times; i++)
            events().pawn_captured.emit({.player = victim}, {.player = captor});
    }
    // The list names the pawns captured in addition to the first one, so {9, 10} stands for three
    // pawns.
    void break_gate(int seat, std::initializer_list<std::int8_t> others, bool gate_break = true)
    {
        events().move_validated.emit({.player = seat}, 6, {.gate_break = gate_break, .extra_captured_pawns = others});
    }

    Tree tree;
    MatchHighlights highlights;
};

}

// Highlights ----------------------------------------------------------------------------------------------------------

TEST_F(VictoryResultTest, TheMostImportantMomentsAreListed)
{
    capture(1, 0, 2);
    capture(0, 2, 3);
    // These pawns show up in the card for the gate but not among the 2 captures, which come from
    // the capture events alone.
    break_gate(0, {9, 10});
    events().barrier_set_changed.emit(0, {3, 20}, {});
    const auto moments = [&](int seat, bool won) {
        std::string all;
        for (const auto& card : highlights.moments_for(seat, won))
            all += card.title + ": " + card.value + ", " + card.caption + (card.rare ? "!\n" : "\n");
        return all;
    };
    EXPECT_EQ(moments(0, true),
        "TES CAPTURES: Ça chauffe, 2 captures\n"
        "SITUATION RARE: Porte détruite, 3 pions capturés d'un coup!\n"
        "REMONTADA: 3 pions perdus, …et la victoire quand même!\n");
    EXPECT_EQ(moments(1, false), "COUPS ENCAISSÉS: 2, et tu étais encore là\n");
    EXPECT_EQ(moments(1, true), "COUPS ENCAISSÉS: 2, et toujours debout\n");
    // Nothing has happened to seat 3 so far, and -1 is no seat; both give an empty list.
    EXPECT_EQ(moments(3, true) + moments(-1, false), "");

    break_gate(3, {4});
    // This move takes three pawns, more than either gate. If it counted, the card would say 3
    // pawns instead of 2.
    break_gate(3, {4, 5}, false); // several pawns on an ordinary cell
    break_gate(3, {4});
    EXPECT_EQ(moments(3, false), "SITUATION RARE: 2 portes détruites, 2 pions capturés d'un coup!\n");

    events().match_context_started.emit(GameSetup::LOCAL, GameSetup::FIRST_WINNER, 4, {}, {});
    EXPECT_EQ(moments(0, true), "") << "another match has begun";
}

TEST_F(VictoryResultTest, ACaptureByAMineCountsForItsOwner)
{
    // The captor has no pawn id but does have an owner, seat 2, who gets the capture. The next
    // event names no owner: seat 1 still loses a pawn, but seat 2 gains nothing.
    events().pawn_captured.emit({.player = 1}, {.id = -1, .player = 2});
    events().pawn_captured.emit({.player = 1}, {});
    EXPECT_EQ(highlights.captures(2), 1);
    EXPECT_EQ(highlights.losses(1), 2);
}

// The result ----------------------------------------------------------------------------------------------------------

TEST_F(VictoryResultTest, TheResultIsShownFromThePlayersView)
{
    using enum GameSetup::Mode;
    using enum GameSetup::WinMode;
    using Types = std::array<GameSetup::PlayerType, 4>;
    constexpr auto ME = GameSetup::HUMAN, PC = GameSetup::AI;
    struct Case {
        const char* name;
        GameSetup::Mode mode;
        GameSetup::WinMode win_mode;
        int seats;
        Types types;
        // Seats in the order in which they finished: in {3, 0, 1, 2}, seat 0 came second.
        Seats ranking;
        VictoryIntensity::Level level;
        const char *title, *subtitle; ///< "*" stands for any of several texts
    };
    constexpr const char *ANY = "*", *OVER = "PARTIE TERMINÉE";
    // The level depends on the mode as well as the place. Second place is a podium against the
    // computer but a defeat online, and when several people share the device, a win by one of them
    // counts as a victory.
    const Case cases[] = {
        {"won against an easy one", VS_COMPUTER, FIRST_WINNER, 2, {ME, PC, PC, PC}, {0}, VictoryIntensity::VICTORY, ANY,
            ""},
        {"won against three", VS_COMPUTER, FIRST_WINNER, 4, {ME, PC, PC, PC}, {0}, VictoryIntensity::GRAND_VICTORY, ANY,
            ""},
        {"lost", VS_COMPUTER, FIRST_WINNER, 4, {ME, PC, PC, PC}, {2}, VictoryIntensity::DEFEAT, "DÉFAITE", ANY},
        {"left to the computer", VS_COMPUTER, FIRST_WINNER, 2, {PC, PC, PC, PC}, {0}, VictoryIntensity::DEFEAT, OVER,
            "Bleu l'emporte"},
        {"second", VS_COMPUTER, FULL_RANKING, 4, {ME, PC, PC, PC}, {3, 0, 1, 2}, VictoryIntensity::PODIUM, "2e PLACE",
            ""},
        {"last", VS_COMPUTER, FULL_RANKING, 4, {ME, PC, PC, PC}, {3, 1, 2, 0}, VictoryIntensity::DEFEAT, "4e PLACE",
            ANY},
        {"two friends, one has won", VS_COMPUTER, FIRST_WINNER, 3, {ME, ME, PC, PC}, {1}, VictoryIntensity::VICTORY,
            ANY, "Vert l'emporte"},
        {"around a table", LOCAL, FIRST_WINNER, 2, {ME, ME, ME, ME}, {2}, VictoryIntensity::VICTORY, ANY,
            "Rouge l'emporte"},
        {"online, second", ONLINE, FULL_RANKING, 4, {}, {3, 0, 1, 2}, VictoryIntensity::DEFEAT, "2e PLACE", ANY},
        {"nobody has won", LOCAL, FIRST_WINNER, 4, {}, {}, VictoryIntensity::DEFEAT, OVER, ""},
    };
    auto& setup = service<GameSetup>();
    setup.local_seat = 0;
    for (const Case& match : cases) {
        setup.mode = match.mode;
        setup.set_win_mode(match.win_mode);
        setup.player_count = match.seats;
        setup.player_types = match.types;
        const auto result = VictoryResult::resolve(match.ranking, highlights, false);
        EXPECT_EQ(result.level, match.level) << match.name;
        // A text marked "*" just has to be non-empty, because its wording varies; others must
        // match exactly.
        const auto expect = [&](const std::string& text, std::string_view expected) {
            EXPECT_TRUE(expected == ANY ? !text.empty() : text == expected) << match.name << ": " << text;
        };
        expect(result.title(), match.title);
        expect(result.subtitle(), match.subtitle);
    }

    setup.mode = ONLINE;
    setup.spectating = true;
    setup.local_seat = -1;
    // A spectator has no seat to win or lose with, so even the rewards passed here don't raise the
    // level.
    const auto watched = VictoryResult::resolve({2, 0}, highlights, true);
    EXPECT_EQ(watched.level, VictoryIntensity::DEFEAT);
    EXPECT_FALSE(watched.has_banner());
    EXPECT_EQ(watched.title(), OVER);
    EXPECT_EQ(watched.subtitle(), "Rouge l'emporte");
    // 725 seconds are 12 minutes and 5 seconds, and the seconds are padded to two digits. A
    // duration of 0 leaves that part out.
    EXPECT_EQ(watched.mode_line(725), "PARTIE EN LIGNE · 12 MIN 05");
    EXPECT_EQ(watched.mode_line(0), "PARTIE EN LIGNE");
}

TEST_F(VictoryResultTest, SpecialWinsAreCelebratedMore)
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    setup.player_count = 2;
    setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    const auto level = [&](bool won_rewards = false) {
        return VictoryResult::resolve({0}, highlights, won_rewards).level;
    };
    // An ordinary win against one easy opponent is the baseline. Each check below adds a single
    // reason for a higher level.
    EXPECT_EQ(level(), VictoryIntensity::VICTORY);
    EXPECT_EQ(level(true), VictoryIntensity::GRAND_VICTORY);
    capture(0, 2, 3);
    EXPECT_EQ(level(), VictoryIntensity::GRAND_VICTORY) << "after three losses";
    // Clears the three losses, which would raise the level by themselves and hide the effect of
    // the difficulty.
    highlights.reset();
    // Two players sit at seats 0 and 2, so this entry belongs to the opponent.
    setup.ai_difficulties[2] = AiDifficulty::HEURISTIC;
    EXPECT_EQ(level(), VictoryIntensity::GRAND_VICTORY) << "against a computer player of the highest level";
}
