#pragma once

class Tree;

/// "scenes/test/plates_frames", "_badges", "_titles", "_lights", "_banners": everything of that kind, each worn by
/// somebody, and alone as lists show it.
void open_gallery_nameplate(Tree& tree);
