#pragma once
class Tree;

/// "scenes/test/picture": choosing one's picture; "picture_guest", "picture_photo" with a photo to frame,
/// "picture_faces" among the drawn ones, "picture_files" among the files of the device.
void open_gallery_faces(Tree& tree);
