#pragma once
class Tree;

/// "scenes/test/invitation", "invitation_late", "invitation_in_match": a friend's invitation over the home screen, with
/// an error, and over a match. "link_in_match": an invitation link that waits for the end of the match. "rematch": the
/// offer of a rematch.
void open_gallery_invitations(Tree& tree);
