#pragma once
class Tree;

/// "scenes/test/ranking_0", "ranking_1" and "ranking_100": the leaderboard after that many matches; "history_…" and
/// "details_…": the match history and the newest match. "country": choosing a country.
/// These scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_standings(Tree& tree);
