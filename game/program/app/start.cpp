/*
 * Takes a program from its arguments to its exit code: each failure prints one message to stderr
 * and gives 1, while help and a normal end give 0.
 */
#include "game/program/app/start.h"
#include "engine/base/streams.h"
#include "engine/files/assets.h"
#include "engine/files/folder.h"

int start(std::span<const char* const> arguments, const std::function<std::string(Options& options)>& run)
{
    keep_streams_open();
    std::string fault;
    auto options = parse_options(arguments, fault);
    if (!options)
        return fmt::print(stderr, "ludo: {}\n", fault), 1;
    if (!assets::exists("resources/goods/season.cfg")) // otherwise, the game would start without texts and pictures
        return fmt::print(stderr, "ludo: the game's folder \"assets\" must be next to this program.\n"), 1;
    // Comes after the check for the assets, since help_text builds a Program.
    if (options->wants_help)
        return fmt::print("{}", help_text()), 0;
    // Set before `run`, so the game starts with the chosen folder.
    if (!options->data.empty() && !set_user_folder(options->data))
        return fmt::print(stderr, "ludo: nothing can be written in {}.\n", options->data.string()), 1;
    fault = run(*options);
    if (!fault.empty())
        return fmt::print(stderr, "ludo: {}\n", fault), 1;
    return 0;
}
