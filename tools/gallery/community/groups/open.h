#pragma once
class Tree;

/// "scenes/test/groups_0", "groups_1" and "groups_200": the groups of a player with that many friends, groups and
/// invitations; "group_…", "new_group_…", "group_invitations_…", "privacy_…" and "blocked_…": other screens of the same
/// player. Also the dialogs for reports and for a group's members and name, such as "report_player_1".
/// These scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_groups(Tree& tree);
