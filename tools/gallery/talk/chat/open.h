#pragma once
class Tree;

/// "scenes/test/match_chat": an online match with its chat open; "match_chat_over": when it can only be read;
/// "match_chat_empty": before anybody has said anything.
void open_gallery_chat(Tree& tree);
