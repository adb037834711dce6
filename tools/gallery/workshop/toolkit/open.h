#pragma once

class Tree;

/// "scenes/test/gallery": every widget in every state, every style box, texts of many scripts; and the same in the
/// game's look as "scenes/test/widgets".
void add_toolkit_gallery();
/// "scenes/test/drawing": surfaces, shapes, letters and scripts as the canvas draws them.
void add_drawing_gallery();

inline void open_gallery_toolkit(Tree&)
{
    add_toolkit_gallery();
    add_drawing_gallery();
}
