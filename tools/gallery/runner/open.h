#pragma once

class Tree;

/// "scenes/test/race_…": races against three computers, at the start, in full swing and near the end; "…_top" from
/// above. In "…_watched" a computer plays for the person, too. "scenes/test/race_marks…": all that the board can show.
void open_gallery_runner(Tree& tree);
