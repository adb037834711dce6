#pragma once
class Tree;

/// "scenes/test/invitation" and its kin: a friend's invitation over the home screen and over a match, the offer of a
/// rematch, and a link that waits.
void open_gallery_invitations(Tree& tree);
