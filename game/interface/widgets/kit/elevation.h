#pragma once
#include <string_view>

class Control;

/// Makes a panel stand out from its background.
///
/// Surfaces: 1 for cards and rows, 2 for selected items, 3 for dialogs and sheets. Levels: 0 is flat, 1 for cards, 2
/// for bars and dialogs, 3 for the most important button.
class Elevation {
public:
    /// Sets the panel's box to a surface of the theme, with the shadow of that level. `radius_token`, if given, sets
    /// the radius of the corners.
    static void apply(
        Control& panel, std::string_view surface = "Surface2", int level = 2, std::string_view radius_token = "");
};
