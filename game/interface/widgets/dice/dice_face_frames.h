#pragma once
#include "engine/base/json.h"
#include "engine/ui/icon.h"

struct Image;

/// Sides of dice that an author has made, in place of those that the game draws: "assets/dice/dice_face_6.png" holds
/// the frames of a roll that ends on a six, row by row, the last one at rest. "dice_face_6.json" beside it tells how
/// they lie there: "frame_count", "columns", "rows", "frame_width", "frame_height", "sheet_width" and "sheet_height".
class DiceFaceFrames {
public:
    /// None where there is no such picture, or something is wrong with it, which the log tells.
    static const std::vector<Icon>& get_frames(int value);
    /// `name`: of both files, without their endings.
    static std::vector<Icon> cut(const Image& sheet, const Json& layout, std::string_view name);
};
