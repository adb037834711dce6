#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// What ships with the game and is only read: data records, shaders, translations, and what the build takes from
/// packages (fonts, flags). It stands in folders named "assets", beside the program or above it, the nearest first; of
/// an installed game in "share/ludo/assets".
namespace assets {

bool exists(std::string_view path);
/// Where that file stands on this device; empty, and a warning, when it is missing.
std::filesystem::path path_of(std::string_view path);
/// Its whole content; nothing, and a warning, when it is missing.
std::optional<std::string> read(std::string_view path);
/// The files directly in a folder that end in `suffix`, by name and sorted.
std::vector<std::string> list(std::string_view folder, std::string_view suffix = "");

}
