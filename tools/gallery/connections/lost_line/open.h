#pragma once
class Tree;

/// "scenes/test/lost_line/…" with "match", "arsenal", "race", "watch", "chat", "room" or "letters": after a few
/// seconds, the game loses its connection and tries to reconnect, and two other players are offline, too. With "seat":
/// what players are asked when they restart the game after closing it in the middle of a match.
void open_gallery_lost_line(Tree& tree);
