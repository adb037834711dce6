#pragma once
class Tree;

/// "scenes/test/conversation", "…_group", "…_typing", "…_empty": conversations with fixed messages.
/// "scenes/test/conversation_live": a friend who keeps writing.
void open_gallery_conversations(Tree& tree);
