#pragma once
class Tree;

/// "scenes/test/voice/lobby", "match" and "card": one speaks, one can't be reached, one is muted, whose card it is, and
/// the player's microphone is open.
void open_gallery_voice(Tree& tree);
