#pragma once
#include "game/table/board/board_tuning.h"

/// The lines of a tuning record in which the shockwave stands.
namespace tuning_lines {

/// Copies the shockwave alone.
void copy(const BoardTuning& from, BoardTuning& to);
/// `record` with these values: each in the line where it stood, new ones before the blank lines at the end. Its line
/// ends stay as they are.
std::string written(const std::string& record, const BoardTuning& tuning);

}
