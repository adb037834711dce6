#pragma once

class Tree;

/// "scenes/looks/frames", "badges", "titles", "lights", "banners": everything of that kind on a plate and by itself;
/// badges also in grey, as small as they are worn. "scenes/looks/plates": all but titles at a glance.
void open_gallery_nameplate(Tree& tree);
