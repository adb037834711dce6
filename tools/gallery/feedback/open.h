#pragma once

class Tree;

/// "scenes/test/toasts": a match that has much to tell. "scenes/test/rewards": coins and experience fly to their
/// counters at each press.
void open_gallery_feedback(Tree& tree);
