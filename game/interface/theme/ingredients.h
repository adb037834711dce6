#pragma once
#include "engine/ui/theme.h"
#include "game/interface/theme/ink.h"

// What the game's theme is mixed from.

namespace ink {
inline const Color NONE{0, 0, 0, 0};
inline const Color AMBER = Color::hex("#E88A00");
inline const Color CORAL = Color::hex("#C92542");
inline const Color BLUE = Color::hex("#4458C4");
/// What shines from above on everything.
inline const Color MOONLIGHT = Color::hex("#8FA6FF");
/// From the ground up to dialogs. Small texts are read on all of them, so none is lighter than they allow.
inline const Color SURFACES[] = {
    Color::hex("#101A4E"),
    Color::hex("#1A2668"),
    Color::hex("#233282"),
    Color::hex("#2F2F86"),
};
}

/// A surface in soft light: darker towards its lower edge, with a thin shine around it.
StyleBox lit(Color fill, float radius);
StyleBox bordered(Color fill, Color line, float radius, float width);
StyleBox padded(StyleBox box, const Sides& margin);
/// With an ink line and a hard edge of that colour below: what waits for this very player.
StyleBox paper(Color fill, Color edge = ink::DARK, float depth = 4);
/// With a soft shadow that far below it.
StyleBox raised(StyleBox box, float size, float offset, float opacity);
/// Drawn outside the edge around what keys have reached.
StyleBox focus_ring(float radius);
/// Each box over the one before, with the margins of the last.
StyleBox stacked(std::vector<StyleBox> boxes);

void add_texts(Theme& theme);
void add_surfaces(Theme& theme);
void add_buttons(Theme& theme);
void add_fields(Theme& theme);
void add_chat(Theme& theme);
