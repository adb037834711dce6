#pragma once
class Tree;

/// "scenes/test/conversations": conversations with friends, one of them closed; "message_actions": the actions for a
/// message.
void open_gallery_messages(Tree& tree);
