#pragma once
class Tree;

/// "scenes/test/conversations": some with friends, one of them closed; "message_actions": what can be done about a
/// message.
void open_gallery_messages(Tree& tree);
