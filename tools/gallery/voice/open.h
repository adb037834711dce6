#pragma once
class Tree;

/// "scenes/test/voice/lobby" and "match": one speaks, one can't be reached, one is muted, and the player's microphone
/// is open.
void open_gallery_voice(Tree& tree);
