#pragma once

class Tree;

/// "scenes/test/toasts": the short messages of a match.
/// "scenes/demo/reward_collect_demo": coins and experience that fly to their counters.
void open_gallery_feedback(Tree& tree);
