#pragma once
#include "engine/ui/theme.h"
#include "game/interface/theme/ink.h"

// Colours and boxes from which the game's theme is built.

namespace ink {
inline const Color NONE{0, 0, 0, 0};
inline const Color AMBER = Color::hex("#E88A00");
inline const Color CORAL = Color::hex("#C92542");
inline const Color BLUE = Color::hex("#4458C4");
/// The light that falls on all surfaces from above.
inline const Color MOONLIGHT = Color::hex("#8FA6FF");
/// From the background to dialogs. All of them are dark enough for small text.
inline const Color SURFACES[] = {
    Color::hex("#101A4E"),
    Color::hex("#1A2668"),
    Color::hex("#233282"),
    Color::hex("#2F2F86"),
};
}

/// A surface in soft light: darker towards its lower edge, with a thin bright border.
StyleBox lit(Color fill, float radius);
StyleBox bordered(Color fill, Color line, float radius, float width);
StyleBox padded(StyleBox box, const Sides& margin);
/// A box with a dark border and a hard shadow in the colour `edge`, for what waits for the player.
StyleBox paper(Color fill, Color edge = ink::DARK, float depth = 4);
/// Adds a soft shadow, moved down by `offset`.
StyleBox raised(StyleBox box, float size, float offset, float opacity);
/// The ring around a control that has the keyboard focus, drawn outside its edge.
StyleBox focus_ring(float radius);
/// Draws each box over the previous one. The margins are those of the last box.
StyleBox stacked(std::vector<StyleBox> boxes);

void add_texts(Theme& theme);
void add_surfaces(Theme& theme);
void add_buttons(Theme& theme);
void add_fields(Theme& theme);
void add_chat(Theme& theme);
