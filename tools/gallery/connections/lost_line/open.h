#pragma once
class Tree;

/// "scenes/test/lost_line/…" with "match", "arsenal", "race", "watch", "chat", "room" and "letters": the game tries to
/// reconnect, and two other players are offline, too. "seat": the question after a restart.
void open_gallery_lost_line(Tree& tree);
