#pragma once
#include "game/table/board/board_tuning.h"

/// Reads and writes the lines of a tuning record that describe the shockwave.
namespace tuning_lines {

/// Copies only the shockwave's values.
void copy(const BoardTuning& from, BoardTuning& to);
/// Returns `record` with these values. Existing lines keep their place, and new ones are added before the blank lines
/// at the end. The line endings stay the same.
std::string written(const std::string& record, const BoardTuning& tuning);

}
