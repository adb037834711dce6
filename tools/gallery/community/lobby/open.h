#pragma once

class Tree;

/// "scenes/test/lobby_1" to "scenes/test/lobby_4": a private room of the player's with that many people; "lobby_guest":
/// somebody else's; "lobby_quick": a match that is about to begin; "lobby_call": calling friends together. Only in
/// pictures, which bring their own back end.
void open_gallery_lobby(Tree& tree);
