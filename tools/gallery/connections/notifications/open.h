#pragma once
class Tree;

/// "scenes/test/inbox_200": the inbox with that many notifications, also with 0, 1 and 5000. "scenes/test/notices":
/// notices over the home screen.
void open_gallery_notifications(Tree& tree);
