#pragma once
class Tree;

/// "scenes/test/missions": the missions of a player who has played today; "missions_present": the same with a gift to
/// collect. These two use the gallery's own back end, so they stay empty in a window that was opened with
/// `--server`.
/// "missions_moved", "missions_done": what a match shows about progress and completed missions.
void open_gallery_missions(Tree& tree);
