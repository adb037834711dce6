#pragma once
#include <filesystem>

/// Opens the folder in the system's file manager. Does nothing on phones, which have none.
void show_folder(const std::filesystem::path& folder);
