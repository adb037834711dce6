#pragma once
#include <functional>
#include <vector>

/// Decides who meets whom in a round. Returns the index of each player's opponent, or -1 for a player who has none.
/// Players are numbered in the order in which they should meet; `times_without` tells how often each of them had no
/// opponent.
///
/// Players who are to be kept apart only meet if nothing else is found, and then as few as possible. If the number of
/// players is odd, one of those who were without an opponent least often has none, the last of them if possible.
std::vector<int> pair_up(
    const std::vector<int>& times_without, const std::function<bool(int one, int other)>& are_apart);
