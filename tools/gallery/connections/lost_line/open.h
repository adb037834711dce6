#pragma once
class Tree;

/// "scenes/test/lost_line/…" as "match", "arsenal", "race", "watch", "chat", "room" and "letters": the game looks for
/// its connection, and two others are without one, too.
void open_gallery_lost_line(Tree& tree);
