#pragma once

class Tree;

/// "scenes/test/places/…": another scene with sample content in the places that other modules fill, such as looks,
/// clubs, voices, accounts and entry fees: "online", "lobby", "intro", "match", "victory".
void open_gallery_places(Tree& tree);
