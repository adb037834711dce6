#pragma once

class Tree;

/// "scenes/test/places/…" shows another scene as it will be once all players have looks, clubs, voices, accounts and
/// stakes: "online", "lobby", "intro", "match", "victory".
void open_gallery_places(Tree& tree);
