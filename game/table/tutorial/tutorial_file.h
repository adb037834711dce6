#pragma once

/// What players have learned, a section for each room that teaches or rewards it: all values are booleans, and what is
/// missing is false. Whoever writes reads the whole file first.
inline constexpr const char* TUTORIAL_FILE = "tutorial.cfg";
