#pragma once
class Tree;

/// "scenes/test/bubbles": messages in all their states.
void add_bubble_sample();

inline void open_gallery_thread(Tree&)
{
    add_bubble_sample();
}
