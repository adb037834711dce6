#pragma once
class Tree;

/// "scenes/test/player_selection": a list of friends, of whom at most three can be ticked.
void add_player_selection_sample();
/// "scenes/test/watching": a friend's match, seen by a spectator.
void add_watching_sample();

inline void open_gallery_friends(Tree&)
{
    add_player_selection_sample();
    add_watching_sample();
}
