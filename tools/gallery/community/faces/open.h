#pragma once
class Tree;

/// "scenes/test/picture": choosing a profile picture; "picture_guest": the same for a guest; "picture_photo": framing a
/// photo; "picture_faces": choosing among the drawn faces; "picture_files": choosing among the device's files.
/// These scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_faces(Tree& tree);
