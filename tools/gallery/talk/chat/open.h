#pragma once
class Tree;

/// "scenes/test/match_chat": an online match with its chat open; "match_chat_over": the chat after the match, which can
/// only be read; "match_chat_empty": the chat before the first message.
void open_gallery_chat(Tree& tree);
