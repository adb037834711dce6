#pragma once
#include <string>
#include <vector>

class Tree;

/// What a player needs and cannot see whole or reach now, one sentence each: buttons, texts, dice and pawns that lie
/// under something else or beyond the screen's edge.
///
/// It goes by what is drawn and by what a press would reach, so that it knows no screen. What the player has opened
/// himself, as a sheet, may lie over buttons and texts, which are back when he closes it; nothing may lie over dice and
/// pawns, unless the board is only a picture behind the screen.
std::vector<std::string> hidden_things(Tree& tree, bool has_board = true);
