#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Read-only files that ship with the game: data records, shaders, translations, and what the build takes from packages
/// (fonts, flags). They are in folders named "assets" next to the program or above it, of which the nearest comes
/// first. An installed game has them in "share/ludo/assets".
namespace assets {

bool exists(std::string_view path);
/// Returns the file's path on this device. Logs a warning and returns an empty path if the file is missing.
std::filesystem::path path_of(std::string_view path);
/// Returns the whole content. Logs a warning and returns nullopt if the file is missing.
std::optional<std::string> read(std::string_view path);
/// Returns the sorted names of the files directly in a folder that end in `suffix`.
std::vector<std::string> list(std::string_view folder, std::string_view suffix = "");

}
