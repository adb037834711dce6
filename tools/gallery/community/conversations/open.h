#pragma once
class Tree;

/// "scenes/test/conversation", "…_group", "…_typing", "…_empty": what people have written.
/// "scenes/test/conversation_live": somebody who writes and writes.
void open_gallery_conversations(Tree& tree);
