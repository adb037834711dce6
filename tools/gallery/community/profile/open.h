#pragma once
class Tree;

/// "scenes/test/profile": the profile of a player with many matches; "profile_guest", "…_new", "…_long", "…_friend",
/// "…_private", "…_offline": those of other players, and without a connection.
/// These scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_profile(Tree& tree);
