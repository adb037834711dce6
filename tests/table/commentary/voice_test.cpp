/*
 * Covers the commentator's recordings and its manners: which line may interrupt, wait, repeat or
 * be left out. Most tests open a match, let the welcome fade, and then either call say() directly
 * or emit a game event, reading the outcome from its result, from heard or from last_line. The
 * waits between the steps matter, because a line that is still being spoken or was used recently
 * changes what say() does next.
 */
#include "game/table/sound/audio_manager.h"
#include "tests/table/commentary/booth.h"

using Commentary = Booth;

TEST_F(Commentary, EveryLineHasASoundFile)
{
    // A set, so that an id which two situations might share is counted once, just like its file.
    std::set<std::string> lines;
    for (const auto& situation : CommentaryCatalog::situations()) {
        for (int number = 1; number <= situation.neutral_lines; number++)
            lines.insert(situation.line_id(number));
        for (int seat = 0; seat < 4; seat++)
            for (int number = 1; number <= situation.seat_lines; number++)
                lines.insert(situation.line_id(number, seat));
    }
    for (const std::string& line : lines)
        EXPECT_TRUE(assets::exists(CommentaryCatalog::path_of(line))) << line;
    // Each expected file was found above, so an equal count means that the folder holds no others.
    EXPECT_EQ(assets::list(CommentaryCatalog::AUDIO_DIR, ".ogg").size(), lines.size())
        << "some recordings are never used";
}

TEST_F(Commentary, MoreImportantLinesInterruptOthers)
{
    voice->deterministic = true;
    open();
    listen(3);
    const auto all_heard = [&] {
        std::string all;
        // Takes the list and leaves it empty, so each call returns only what was heard since the
        // one before.
        for (const std::string& situation : std::exchange(heard, {}))
            all += situation + " ";
        return all;
    };
    // Discards the welcome that open() caused.
    all_heard();
    EXPECT_TRUE(voice->say("sortie"));
    EXPECT_TRUE(voice->say("capture")) << "its weight is greater by two";
    // The result tells whether the line is spoken at once. A refused line may still wait in the
    // queue, as this one does, and is heard after "capture" has ended.
    EXPECT_FALSE(voice->say("victoire", 1)) << "its weight is only greater by one";
    EXPECT_FALSE(voice->say("bravo"));
    // "victoire" and "bravo" are already waiting. "bravo" has to make way, so after five seconds
    // only "victoire" and "fin" have followed.
    EXPECT_FALSE(voice->say("fin")); // the queue is full, so the line with the least weight is dropped
    EXPECT_EQ(all_heard(), "sortie capture ");
    listen(5);
    EXPECT_EQ(all_heard(), "victoire fin ");

    // A line that has waited for two seconds is outdated.
    EXPECT_TRUE(voice->say("de_triple_double_six")); // the longest line
    // Refused for now, it waits behind a line that lasts longer than the two seconds it may wait,
    // and so is never heard.
    voice->say("bravo");
    listen(5);
    EXPECT_EQ(all_heard(), "de_triple_double_six ");
}

TEST_F(Commentary, APassedTurnIsNotMentionedAfterTheNextRoll)
{
    voice->deterministic = true;
    // Both pawns can move with a 5 or a 1, so the roll below gives no reason of its own for
    // "de_aucun_coup".
    open({{0, -1, PawnState::RING, 2}, {1, -1, PawnState::RING, 20}});
    listen(3);
    service<GameEvents>().no_legal_move.emit(0); // in the last turn, after its roll was commented on
    roll(5, 1);
    listen(3);
    EXPECT_FALSE(has_heard("de_aucun_coup"));
}

TEST_F(Commentary, NoLineIsRepeatedWithinMinutes)
{
    open();
    std::set<std::string> lines;
    for (int i = 0; i < 8; i++) {
        listen(4);
        EXPECT_TRUE(voice->say("capture"));
        // insert() reports false for an id that is already in the set, which would be a
        // repetition. All eight calls must therefore bring different lines.
        EXPECT_TRUE(lines.insert(last_line).second) << last_line;
    }
    listen(4);
    EXPECT_FALSE(voice->say("capture")) << "no line is better than a repeated joke";
    // The first of the eight lines was spoken 272 seconds before the next call, and the last one
    // 244 seconds.
    listen(240);
    EXPECT_TRUE(voice->say("capture"));
    listen(9);
    EXPECT_TRUE(voice->say("tour", 3));
    // Seat 3 is yellow, so the line has to come from those recorded for that seat.
    EXPECT_TRUE(last_line.starts_with("tour_jaune_")) << last_line;
    EXPECT_FALSE(voice->say("leader")) << "no player is in the lead";
}

TEST_F(Commentary, TheWinnerIsNamedFirstAndLosersHearNoFanfare)
{
    setup->mode = GameSetup::VS_COMPUTER;
    setup->player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    voice->deterministic = true; // prefers lines that name the seat
    open();
    listen(3);
    EXPECT_TRUE(voice->say("otages_liberes"));
    // Only seat 0 is a person. Its victory cuts off the line about the hostages and is announced
    // with the colour, while that of seat 1, a computer player, gets the neutral line.
    service<GameEvents>().victory.emit(0);
    EXPECT_EQ(last_line, "victoire_bleu_01");
    listen(3);
    service<GameEvents>().victory.emit(1);
    EXPECT_EQ(last_line, "victoire_01");
}

TEST_F(Commentary, AContinuedMatchHasNoWelcome)
{
    open();
    EXPECT_TRUE(has_heard("debut"));
    // Needed because the welcome of the first match would otherwise still be found.
    heard.clear();
    setup->has_come_late = true;
    open();
    EXPECT_FALSE(has_heard("debut")) << "the match began long ago";
}

TEST_F(Commentary, TellsWhoseTurnItIsNow)
{
    open();
    listen(9);
    // The match was opened with seat 0 to play. An event that names seat 3 as the next one does
    // not fit this, whereas the one below, which names seat 0, does.
    service<GameEvents>().turn_ended.emit(2, 3);
    EXPECT_FALSE(has_heard("tour")) << "the next turn has already begun when the board shows this one";
    service<GameEvents>().turn_ended.emit(3, 0);
    EXPECT_TRUE(has_heard("tour"));
}

TEST_F(Commentary, WarnsOnlyOfPawnsOnTheBoard)
{
    setup->player_count = 2;
    voice->deterministic = true;
    auto& events = service<GameEvents>();
    const std::pair<const char*, std::function<void()>> REASONS[] = {
        {"a mine", [&] { events.freestyle_event.emit({{"type", "mine_exploded"}}); }},
        {"a lost line", [&] { events.player_left.emit(2, "disconnected"); }},
    };
    for (const auto& [reason, announce] : REASONS)
        for (const bool is_gone : {false, true}) {
            // Pawn 0 moves by 3 from 10 to 13. Pawn 8 stands at 35 - 26 = 9 in the same count,
            // four squares behind it, which is a danger as long as it is there.
            open({{0, -1, PawnState::RING, 10}, {1, -1, PawnState::RING, 2}, {8, -1, PawnState::RING, 35}});
            listen(3);
            heard.clear();
            // Pawn 8 is overwritten directly, keeping just its id and seat, so no capture is
            // shown. The event emitted next is the only sign on which the commentator can act.
            if (is_gone) {
                *match->board_manager().all_pawns.find(8) = {8, 2};
                announce();
            }
            roll(3, 1);
            play(0, 3);
            listen(3);
            EXPECT_EQ(has_heard("danger"), !is_gone) << reason;
        }
}

TEST_F(Commentary, LowersTheMusicOnlyWhileAudible)
{
    // The fixture does not start this service, so the test does so before the match opens.
    const auto& audio = tree.start_service<AudioManager>();
    open();
    listen(6);
    EXPECT_TRUE(voice->say("capture"));
    EXPECT_TRUE(audio.is_music_ducked());
    settings->sfx_muted = true;
    EXPECT_FALSE(audio.is_music_ducked()) << "muting takes effect in the middle of a word";
    listen(6);
    // Muted lines still count as spoken. They just leave the music at its volume.
    EXPECT_TRUE(voice->say("capture"));
    EXPECT_FALSE(audio.is_music_ducked());
}

TEST_F(Commentary, SaysAsMuchAsThePlayerWants)
{
    open();
    listen(6);
    // In this mode "sortie" is refused even though nobody is speaking, while the weightier
    // "capture" passes.
    settings->commentator_mode = SettingsManager::DISCREET;
    EXPECT_FALSE(voice->say("sortie"));
    EXPECT_TRUE(voice->say("capture"));
    settings->commentator_mode = SettingsManager::OFF;
    EXPECT_FALSE(voice->is_speaking()) << "switching off takes effect in the middle of a word";
    EXPECT_FALSE(voice->say("capture"));

    settings->commentator_mode = SettingsManager::CHATTY;
    listen(1);
    device.script().is_hidden = true;
    EXPECT_FALSE(voice->say("capture")) << "the window is minimised";
    // The refused call must not block the same situation once the window is visible again.
    device.script().is_hidden = false;
    EXPECT_TRUE(voice->say("capture"));
    tree.change_scene("a");
    EXPECT_FALSE(voice->is_speaking()) << "the player has left the match";
    EXPECT_FALSE(voice->say("capture"));
}
