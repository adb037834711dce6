#pragma once
class Tree;

/// "scenes/test/missions": the missions of somebody who has played today; "missions_present": with a present that
/// waits; "missions_moved", "missions_done": what is told of them in a match. The first two only in pictures, which
/// bring their own back end.
void open_gallery_missions(Tree& tree);
