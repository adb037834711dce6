#pragma once
class Tree;

/// "scenes/test/voice/lobby", "match" and "card": one player speaks, one can't be reached, and one is muted; "card"
/// opens the muted player's card. The player's own microphone is on.
void open_gallery_voice(Tree& tree);
