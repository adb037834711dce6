#pragma once
class Tree;

/// "scenes/test/picture": choosing a profile picture; "picture_guest": the same for a guest; "picture_photo": framing a
/// photo; "picture_faces": choosing among the drawn faces; "picture_files": choosing among the device's files.
void open_gallery_faces(Tree& tree);
