#pragma once
class Tree;

/// "scenes/test/friend_rows", "scenes/test/group_rows": rows with buttons, in every form.
void add_row_samples();

/// "scenes/test/friends_200", "hub_groups_200", "hub_messages_200": the tabs of the hub, also with 0, 1 and 100.
/// "scenes/test/found_players": the result of a search. "scenes/test/player_card": the card of a player.
void open_gallery_social_hub(Tree& tree);
