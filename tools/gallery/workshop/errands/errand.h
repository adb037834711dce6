#pragma once
#include "engine/scene/scenes.h"
#include <filesystem>

/// Command-line options for scenes. They stand behind a lone "--":
///
///     ludo-gallery --scene scenes/tools/i18n_sweep -- langue=en
///
/// The scene reads its options, does its work and ends the program with an exit code.
namespace errand {

/// Sets the options that were given.
void take(std::vector<std::string> options);
/// Returns true if exactly this option was given.
bool has(std::string_view option);
/// Returns what follows `beginning`, such as "langue=" or "--shot=". If it was given several times, the last one
/// counts.
std::string text(std::string_view beginning, std::string otherwise = "");
/// Returns 0 if the text is not a number.
double number(std::string_view beginning, double otherwise = 0);
/// Returns the parts between the commas. Empty parts are left out.
std::vector<std::string> list(std::string_view beginning);

/// Describes options that all scenes understand in `help`.
void add(std::string options, std::string description);
/// Adds a scene, and describes it and its options in `help`.
void add(std::string path, std::string options, std::string description, scenes::Factory factory);
std::string help();
/// Returns true if the scene runs without a window until it ends the program.
bool ends_itself(std::string_view scene);

/// Saves a picture of what the window shows now.
bool take_picture(const std::filesystem::path& file);
/// Ends the program with that exit code.
void end(int code = 0);
int exit_code();

}
