#pragma once

class Tree;

/// "scenes/test/gallery": every widget in every state, every style box, and texts in many scripts.
/// "scenes/test/widgets": the same with the game's theme.
void add_toolkit_gallery();
/// "scenes/test/drawing": surfaces, shapes, letters and scripts, as the canvas draws them.
void add_drawing_gallery();

inline void open_gallery_toolkit(Tree&)
{
    add_toolkit_gallery();
    add_drawing_gallery();
}
