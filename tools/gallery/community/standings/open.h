#pragma once
class Tree;

/// "scenes/test/ranking_0", "ranking_1" and "ranking_100": the ranking, after that many matches of the player; so for
/// "history_…" and "details_…". "country": choosing one's country. Only in pictures, which bring their own back end.
void open_gallery_standings(Tree& tree);
