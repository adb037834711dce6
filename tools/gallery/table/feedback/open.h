#pragma once

class Tree;

/// "scenes/test/toasts": what a match tells in passing. "scenes/demo/reward_collect_demo": coins and experience on
/// their way to their counters.
void open_gallery_feedback(Tree& tree);
