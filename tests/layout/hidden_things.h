#pragma once
#include <string>
#include <vector>

class Tree;

/// Finds everything that a player needs, but can't see completely or reach: buttons, texts, dice and pawns that are
/// covered or beyond the edge of the screen. Returns one sentence for each.
///
/// The search uses what is drawn and which control a press would reach, so it works for any screen. Something that the
/// player has opened, such as a sheet, may cover buttons and texts, as closing it shows them again. Nothing may cover
/// dice and pawns, unless the board is only a picture behind the screen.
std::vector<std::string> hidden_things(Tree& tree, bool has_board = true);
