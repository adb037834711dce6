#pragma once

class Tree;

/// "scenes/looks/frames", "badges", "titles", "lights", "banners": all decorations of that kind, on a name plate and
/// alone. Badges are also shown in grey, in the smallest size that the game uses.
/// "scenes/looks/plates": all of them except titles on one page.
void open_gallery_nameplate(Tree& tree);
