#pragma once
class Tree;

/// "scenes/test/player_selection": friends to be ticked, at most three.
void add_player_selection_sample();
/// "scenes/test/watching": a friend's match, as seen by whoever watches it.
void add_watching_sample();

inline void open_gallery_friends(Tree&)
{
    add_player_selection_sample();
    add_watching_sample();
}
