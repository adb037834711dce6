#pragma once
#include <functional>
#include <vector>

/// Who meets whom in a round: for each player the place of his opponent, or -1 when he has none. `players` are counted
/// in the order in which they should meet.
///
/// Nobody meets one from whom he is to be kept apart, unless nothing else is found; then few do. When
/// their number is odd, one of those who have gone without an opponent least often does, the last of them if that can
/// be.
std::vector<int> pair_up(
    const std::vector<int>& times_without, const std::function<bool(int one, int other)>& are_apart);
