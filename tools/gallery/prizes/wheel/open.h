#pragma once
class Tree;

/// "scenes/test/wheel": the wheel of fortune with some spins left; "wheel_rare", "wheel_epic", "wheel_jackpot": with a
/// prize that the player hasn't seen yet; "wheel_empty": without spins.
/// These scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_wheel(Tree& tree);
