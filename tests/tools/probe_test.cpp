/*
 * Sends requests to ludo-probe as lines of JSON and compares its answers, one line for each
 * request. The first test follows a capture and a move with two dice through the rules. The second
 * sends broken requests in one go, followed by a valid one, to show that an error costs one answer
 * and not the process. Both rely on ask(), which also requires exit code 0.
 */
#include "engine/base/json.h"
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

/// Returns the answers of ludo-probe to `input`, line by line.
static std::vector<std::string> ask(const std::string& input)
{
    // The requests go through a file because popen() opens a pipe in one direction here, for the
    // answers. The process id keeps tests that run at the same time apart.
    const auto question = std::filesystem::temp_directory_path() / ("ludo-probe-" + std::to_string(getpid()));
    // The stream is a temporary, so the file is complete and closed before the tool starts.
    std::ofstream(question, std::ios::binary) << input;
    std::vector<std::string> answers;
    FILE* output = popen(("\"" LUDO_PROBE "\" < \"" + question.string() + "\"").c_str(), "r");
    std::string answer;
    // Reads up to the end before closing the pipe. A last line without a line break would not be
    // counted as an answer.
    for (int c; (c = std::fgetc(output)) != EOF;)
        if (c == '\n')
            answers.push_back(std::exchange(answer, ""));
        else
            answer += char(c);
    EXPECT_EQ(pclose(output), 0);
    std::filesystem::remove(question);
    return answers;
}

// Both pawns are two steps from meeting: progress 12 of player 0 is the same square as progress 38
// of player 2, since each player counts from another start.
static const std::string PAWNS = R"("pawns":[{"id":0,"player":0,"state":1,"progress":10,"captor_id":-1},)"
                                 R"({"id":8,"player":2,"state":1,"progress":38,"captor_id":-1}])";

TEST(Probe, AppliesTheRules)
{
    const auto answers = ask(R"({"op":"apply_move","pawn":0,"die":2,)" + PAWNS + "}\n"
        + R"({"op":"plan_die_choice","seat":0,"pawn":0,"die":5,"dice":[{"id":5,"value":2},{"id":6,"value":3}],)" + PAWNS
        + "}");
    ASSERT_EQ(answers.size(), 2);
    // Compared as text, so the order of the fields counts too. The captured pawn gets progress −1
    // and pawn 0 as its captor.
    EXPECT_EQ(answers[0],
        R"({"result":{"legal":true,"reason":"","capture":true,"captured_pawn":8,"forms_barrier":false,)"
        R"("enters_home":false,"finishes":false,"new_progress":12,"new_state":1,"blocking_ring_index":-1,)"
        R"("extra_captured_pawns":[],"gate_break":false},"pawns":[)"
        R"({"id":0,"player":0,"state":1,"progress":12,"captor_id":-1},)"
        R"({"id":8,"player":2,"state":4,"progress":-1,"captor_id":0}]})");
    const auto plan = parse_json(answers[1]);
    // "die" is the id 5, not a value. The plan also takes die 6, so the pawn goes from 10 by 2 + 3
    // to 15.
    EXPECT_EQ((*plan)["die_ids"], Json({5, 6}));
    EXPECT_EQ((*plan)["preview"]["new_progress"], 15);
}

TEST(Probe, RefusesInvalidRequestsAndContinues)
{
    const std::string move = R"({"op":"try_move",)";
    // Many of these are valid but for one detail, such as die 0, die 2.5, player 4 or a missing
    // captor_id. None may contain a line break, which would make two requests of it. The text with
    // a zero byte needs its length, or it would end at that byte.
    const std::string lines[] = {
        "",
        "[]",
        "null",
        "\xff\xfe\"",
        std::string("{}\0{}", 5),
        std::string(60000, '['),
        std::string(200000, 'x'),
        R"({"op":"fly"})",
        R"({"op":["try_move"]})",
        move + R"("pawn":0,"die":2})",
        move + R"("pawn":1,"die":2,)" + PAWNS + "}",
        move + R"("pawn":0,"die":0,)" + PAWNS + "}",
        move + R"("pawn":0,"die":2.5,)" + PAWNS + "}",
        move + R"("pawn":0,"die":1e99,)" + PAWNS + "}",
        move + R"("pawn":0,"die":99999999999999999999,)" + PAWNS + "}",
        move + R"("pawn":0,"die":2,"double_six":1,)" + PAWNS + "}",
        move + R"("pawn":0,"die":2,"rules":"chess",)" + PAWNS + "}",
        move + R"("pawn":0,"die":2,"locked":[3],)" + PAWNS + "}",
        move + R"("pawn":0,"die":2,"pawns":[{"id":0,"player":4,"state":1,"progress":10,"captor_id":-1}]})",
        move + R"("pawn":0,"die":2,"pawns":[{"id":0,"player":0,"state":1,"progress":57,"captor_id":-1}]})",
        move + R"("pawn":0,"die":2,"pawns":[{"id":0,"player":0,"state":1,"progress":10}]})",
        move + R"("pawn":0,"die":2,"pawns":[7]})",
        R"({"op":"try_combined_dice_move","pawn":0,"values":[],)" + PAWNS + "}",
        R"({"op":"plan_die_choice","seat":0,"pawn":0,"die":3,"dice":[],)" + PAWNS + "}",
        R"({"op":"match","seats":["RANDOM",null,"RANDOM",null],"seed":1.5})",
    };
    std::string input;
    for (const std::string& line : lines)
        input += line + "\n";
    const auto answers = ask(input + R"({"op":"plan_six","seat":0,)" + PAWNS + "}");
    // Even the empty line gets an answer, so answer i belongs to line i.
    ASSERT_EQ(answers.size(), std::size(lines) + 1);
    // Long lines are cut to 200 characters to keep messages readable.
    for (std::size_t i = 0; i < std::size(lines); i++)
        EXPECT_TRUE(parse_json(answers[i])->contains("error")) << lines[i].substr(0, 200) << "\n" << answers[i];
    EXPECT_EQ(answers.back(), R"({"kind":0,"pawn_id":-1})");
}
