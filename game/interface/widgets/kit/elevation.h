#pragma once
#include <string_view>

class Control;

/// Lifts a panel off the ground.
///
/// Surfaces: 1 for cards and rows, 2 for what is chosen, 3 for dialogs and sheets. Levels: 0 lies flat, 1 for cards, 2
/// for bars and dialogs, 3 for the one button that matters.
class Elevation {
public:
    /// Gives the panel that surface of the theme, with the shadow of that level and, if named, the rounding of a token.
    static void apply(
        Control& panel, std::string_view surface = "Surface2", int level = 2, std::string_view radius_token = "");
};
