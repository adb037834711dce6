#pragma once
class Tree;

/// "scenes/test/pass": the season pass in the middle of a season; "pass_new", "pass_waiting", "pass_premium",
/// "pass_end", "pass_done": at other stages; "pass_home" and "pass_badges": the badges that lead to it. These scenes
/// use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_pass(Tree& tree);
