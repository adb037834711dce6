/*
 * Proves that each situation in the commentary catalogue can come up in a match. A table pairs a
 * situation with a starting position and the rolls and moves that lead to it, and the test plays
 * these scenes one after another in the same fixture. What was heard in any scene is collected in
 * one set, which is finally compared with the catalogue. A new situation therefore needs a scene
 * of its own, or has to occur as a side effect of another, and changes the expected total.
 */
#include "engine/files/assets.h"
#include "tests/table/commentary/booth.h"

using enum PawnState;

namespace {

/// A piece of a match that leads to at least one situation.
struct Scene {
    // Not owned. For the table it points to literals, and for the generated rolls to a temporary
    // string that lives just until run() returns, so a Scene of that kind must not be stored.
    const char* situation;
    // Ids are 4 * seat + slot, so 0 to 3 belong to seat 0 and 8 to 11 to seat 2. Progress counts
    // from each seat's own start, and that of seat 2 lies 26 squares further on. Its pawn at 33
    // thus stands where seat 0 counts 33 - 26 = 7, and a pawn of seat 0 at 2 captures it with a 5.
    std::vector<Pawn> pawns; ///< id, -, state, progress, captor
    std::function<void(Booth&)> play;
    int seats = 2;
    WinFormat format = WinFormat::FIRST_TO_FINISH;
};

}

// Positions are chosen so that one die decides. In "capture_revanche", pawn 0 captures on its
// square 7, and pawn 9 then goes from 29 by 4 to 33, which is the same square. In "arrivee", 51 +
// 5 is exactly the finish at 56, while in "compte_exact_rate" 54 + 5 = 59 would overshoot it.
// Scenes such as "victoire", with one pawn left to move, call no play() and rely on the match to
// move it.
static const std::vector<Scene> SCENES{
    {"debut", {}, [](Booth&) {}},
    {"tour", {{0, -1, RING, 2}, {1, -1, RING, 20}},
        [](Booth& b) { b.roll(5, 1), b.listen(9), b.play(0, 5), b.play(1, 1); }},
    {"de_double_six", {}, [](Booth& b) { b.roll(6, 6); }},
    {"de_double_six_deuxieme", {}, [](Booth& b) { b.roll(6, 6), b.roll(6, 6); }},
    {"de_triple_double_six", {}, [](Booth& b) { b.roll(6, 6), b.roll(6, 6), b.roll(6, 6); }},
    {"de_aucun_coup", {}, [](Booth& b) { b.roll(2, 1); }},
    {"de_attente_six", {}, [](Booth& b) { b.roll(2, 1), b.roll(3, 1), b.roll(4, 1); }},
    {"de_enfin_six", {}, [](Booth& b) { b.roll(2, 1), b.roll(3, 1), b.roll(4, 1), b.roll(3, 1), b.roll(6, 1); }},
    {"sortie", {}, [](Booth& b) { b.roll(6, 1); }},
    {"sortie_deux", {}, [](Booth& b) { b.roll(6, 6), b.roll(2, 1), b.play(1, 6); }},
    {"porte_detruite", {{8, -1, RING, 26}, {9, -1, RING, 26}},
        [](Booth& b) { b.roll(6, 6), b.roll(2, 1), b.play(0, 6); }},
    {"liberation", {{0, -1, CAPTURED, -1, 2}, {1, -1, RING, 20}}, [](Booth& b) { b.roll(6, 1), b.play(0, 6); }},
    {"capture", {{0, -1, RING, 2}, {1, -1, RING, 20}, {8, -1, RING, 33}}, [](Booth& b) { b.roll(5, 3), b.play(0, 5); }},
    {"dommage", {{0, -1, RING, 2}, {1, -1, RING, 20}, {8, -1, RING, 33}},
        [](Booth& b) { b.voice->deterministic = false, b.roll(5, 3), b.play(0, 5); }},
    {"capture_revanche", {{0, -1, RING, 2}, {1, -1, RING, 20}, {8, -1, RING, 33}, {9, -1, RING, 29}, {10, -1, RING, 5}},
        [](Booth& b) { b.roll(5, 3), b.play(0, 5), b.listen(3), b.roll(4, 1), b.play(9, 4); }},
    {"capture_repetee",
        {{0, -1, RING, 2}, {1, -1, RING, 20}, {2, -1, RING, 10}, {8, -1, RING, 33}, {9, -1, RING, 50},
            {10, -1, RING, 42}},
        [](Booth& b) {
            // The double six grants a second roll, so four dice are in the pool. Seat 0 then
            // captures three times: 2 + 5 = 7 meets pawn 8 (33 - 26), 20 + 4 = 24 meets pawn 9 (50
            // - 26), and 10 + 6 = 16 meets pawn 10 (42 - 26).
            b.roll(6, 6), b.roll(5, 4), b.play(0, 5), b.listen(3), b.play(1, 4), b.listen(3), b.play(2, 6);
        }},
    {"capture_avant_arrivee", {{0, -1, RING, 12}, {1, -1, RING, 30}, {8, -1, RING, 43}},
        [](Booth& b) { b.roll(5, 3), b.play(0, 5); }},
    {"capture_double", {{0, -1, RING, 2}, {1, -1, RING, 30}, {8, -1, RING, 33}, {9, -1, RING, 7}},
        [](Booth& b) { b.roll(5, 3), b.play(0, 5); }},
    {"bravo", {{0, -1, RING, 2}, {1, -1, RING, 20}}, [](Booth& b) { b.roll(6, 5), b.play(0, 6), b.play(0, 5); }},
    {"danger", {{0, -1, RING, 10}, {1, -1, RING, 2}, {8, -1, RING, 35}}, [](Booth& b) { b.roll(3, 1), b.play(0, 3); }},
    {"fuite", {{0, -1, RING, 10}, {1, -1, RING, 40}, {8, -1, RING, 33}}, [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"couloir", {{0, -1, RING, 48}, {1, -1, RING, 2}}, [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"barriere", {{0, -1, RING, 2}, {1, -1, RING, 7}}, [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"barriere_bloque", {{0, -1, RING, 2}, {1, -1, RING, 20}, {8, -1, RING, 30}, {9, -1, RING, 30}},
        [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"compte_exact_rate", {{0, -1, HOME_LANE, 54}, {1, -1, RING, 20}}, [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"arrivee", {{0, -1, HOME_LANE, 51}, {1, -1, RING, 2}}, [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"arrivee_2", {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, RING, 2}},
        [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"arrivee_3", {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, RING, 2}},
        [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"duel_final",
        {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, RING, 2}, {8, -1, FINI, 56},
            {9, -1, FINI, 56}, {10, -1, FINI, 56}},
        [](Booth& b) { b.roll(5, 1), b.play(0, 5); }},
    {"otages_liberes",
        {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}, {4, -1, CAPTURED, -1, 0}},
        [](Booth& b) { b.roll(5, 1), b.listen(3); }, 3, WinFormat::FULL_RANKING},
    {"leader", {{0, -1, RING, 13}, {1, -1, RING, 14}, {8, -1, RING, 13}, {9, -1, RING, 14}},
        [](Booth& b) {
            // Both seats start level, with 13 + 14 = 27. The four turns bring seat 0 to 34, seat 2
            // to 38, seat 0 to 37 and seat 2 to 49, so that one seat is clearly ahead in the end.
            b.roll(5, 2), b.listen(3), b.play(0, 5), b.play(1, 2), b.listen(3);
            b.roll(6, 5), b.listen(3), b.play(8, 5), b.play(9, 6), b.listen(3);
            b.roll(2, 1), b.listen(3), b.play(0, 2), b.play(1, 1), b.listen(3);
            b.roll(6, 5), b.listen(3), b.play(8, 6), b.play(9, 5);
        }},
    {"chrono", {},
        [](Booth& b) {
            // The next scene is local again, because run() resets the mode before it opens a
            // match.
            b.setup->mode = GameSetup::ONLINE;
            b.setup->local_seat = 0;
            b.turns().online = true;
            b.turns().apply_server_turn_timer(20, 0);
            // Waiting for 16 seconds brings the timer of 20 close to its end without letting it
            // run out.
            b.listen(16);
        }},
    {"penalite", {}, [](Booth& b) { b.turns().apply_server_turn_timer(0, 1), b.listen(3); }},
    {"victoire", {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}},
        [](Booth& b) { b.roll(5, 1), b.listen(3); }},
    {"fin", {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}},
        [](Booth& b) { b.roll(5, 1), b.listen(6); }},
    {"place_2",
        {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}, {4, -1, HOME_LANE, 51},
            {5, -1, FINI, 56}, {6, -1, FINI, 56}, {7, -1, FINI, 56}},
        [](Booth& b) { b.roll(5, 1), b.listen(8), b.roll(5, 1), b.listen(4); }, 4, WinFormat::FULL_RANKING},
    {"place_3",
        {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}, {4, -1, HOME_LANE, 51},
            {5, -1, FINI, 56}, {6, -1, FINI, 56}, {7, -1, FINI, 56}, {8, -1, HOME_LANE, 51}, {9, -1, FINI, 56},
            {10, -1, FINI, 56}, {11, -1, FINI, 56}},
        [](Booth& b) { b.roll(5, 1), b.listen(8), b.roll(5, 1), b.listen(8), b.roll(5, 1), b.listen(6); }, 4,
        WinFormat::FULL_RANKING},
    {"cri", {}, [](Booth& b) { b.voice->say("cri"); }},
};

using Commentary = Booth;

TEST_F(Commentary, EachSituationIsReachedInAMatch)
{
    // With people in all seats, no computer player makes a move that the scene did not ask for.
    setup->player_types.fill(GameSetup::HUMAN);
    std::set<std::string> reached;
    const auto run = [&](const Scene& scene) {
        setup->mode = GameSetup::LOCAL;
        setup->player_count = scene.seats;
        setup->rules.win_format = scene.format;
        // Reset here and not within the loop below, so a scene that switches it off, such as
        // "dommage", keeps it off for its second try.
        voice->deterministic = true;
        heard.clear();
        for (int tries = 0; tries < 2 && !has_heard(scene.situation);
            tries++) { // captures have two situations, which alternate
            open(scene.pawns);
            listen(3); // until the line for the beginning is over
            scene.play(*this);
            listen(3);
        }
        EXPECT_TRUE(has_heard(scene.situation)) << scene.situation;
        // On failure, the situations that were heard instead are listed, which shows where the
        // scene took another course.
        if (!has_heard(scene.situation))
            for (const std::string& other : heard)
                ADD_FAILURE() << "  " << other;
        reached.insert(heard.begin(), heard.end());
    };
    for (const Scene& scene : SCENES)
        run(scene);
    // Goes through the 20 rolls other than the double six, each with the higher number first: 65
    // to 61, 55 to 51, 44 to 41 and so on down to 11. The double six is left out because it has
    // situations of its own in the table.
    for (int high = 6; high > 0; high--)
        for (int low = std::min(high, 5); low > 0; low--)
            run({fmt::format("des_{}{}", high, low).c_str(), {{0, -1, RING, 2}, {1, -1, RING, 20}},
                [=](Booth& b) { b.roll(low, high); }});
    for (const auto& situation : CommentaryCatalog::situations())
        EXPECT_TRUE(reached.contains(situation.id)) << situation.id;
    // The 38 scenes of the table and the 20 rolls make 58.
    EXPECT_EQ(reached.size(), 58u);
}
