#pragma once
class Tree;

/// "scenes/test/club_none", "club_asked", "club_member", "club_chief", "club_busy": the own club's page before and
/// after joining one; "club_other": another club. Also the clubs' search, leaderboard, editor, chat and menu. These
/// scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_clubs(Tree& tree);
