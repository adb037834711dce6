#pragma once
#include "engine/base/json.h"
#include "engine/ui/icon.h"

struct Image;

/// Sides of dice from image files, which replace the game's own drawings. "assets/dice/dice_face_6.png" contains the
/// frames of a roll that ends with a six, row by row. The last frame shows the die at rest. "dice_face_6.json" beside
/// it describes the layout: "frame_count", "columns", "rows", "frame_width", "frame_height", "sheet_width" and
/// "sheet_height".
class DiceFaceFrames {
public:
    /// Returns no frames if there is no image for that value, or if it is invalid, which is logged as an error.
    static const std::vector<Icon>& get_frames(int value);
    /// `name` is that of both files, without the extension.
    static std::vector<Icon> cut(const Image& sheet, const Json& layout, std::string_view name);
};
