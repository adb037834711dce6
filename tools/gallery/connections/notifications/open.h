#pragma once
class Tree;

/// "scenes/test/inbox_200" and its kin, with that many notifications; "scenes/test/notices" over the home screen.
void open_gallery_notifications(Tree& tree);
