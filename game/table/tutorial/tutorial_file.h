#pragma once

/// Stores what players have learned, with a section for each class that teaches or rewards it. All values are booleans,
/// and missing ones are false. Read the whole file before writing to it.
inline constexpr const char* TUTORIAL_FILE = "tutorial.cfg";
