#pragma once
#include "engine/scene/scenes.h"
#include <filesystem>

/// What an author asks of a scene, behind a lone "--":
///
///     ludo-gallery --scene scenes/tools/i18n_sweep -- langue=en
///
/// The scene reads its words, does its work and ends the program with an exit code.
namespace errand {

void take(std::vector<std::string> words);
/// That very word is among them.
bool has(std::string_view word);
/// What follows "langue=" or "--shot="; the last one counts.
std::string text(std::string_view beginning, std::string otherwise = "");
/// 0 when it is no number.
double number(std::string_view beginning, double otherwise = 0);
std::vector<std::string> list(std::string_view beginning);

/// Words that count in all scenes, for `help`.
void add(std::string asked, std::string what);
/// A scene and the words that it knows, for `help`.
void add(std::string path, std::string words, std::string what, scenes::Factory factory);
std::string help();
/// Nobody watches: the scene runs without a window until it ends the program.
bool ends_itself(std::string_view scene);

/// Writes what the window shows now.
bool take_picture(const std::filesystem::path& file);
void end(int code = 0);
int exit_code();

}
