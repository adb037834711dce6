#pragma once

class Tree;

/// "scenes/test/lobby_1" to "scenes/test/lobby_4": the player's own private room with that many people; "lobby_guest":
/// a room of another player; "lobby_quick": a match that is about to begin; "lobby_call": inviting friends.
/// These scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_lobby(Tree& tree);
