#pragma once
#include <filesystem>

/// Shows what lies there in the system's own program for files. Phones have none.
void show_folder(const std::filesystem::path& folder);
