#pragma once
class Tree;

/// "scenes/test/friend_rows", "scenes/test/group_rows": with buttons of their own, in every form.
void add_row_samples();

/// "scenes/test/friends_200" and its kin, "hub_groups_200", "hub_messages_200"; "scenes/test/found_players" and
/// "scenes/test/player_card".
void open_gallery_social_hub(Tree& tree);
