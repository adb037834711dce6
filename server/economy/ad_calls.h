#pragma once
class BackEnd;

/// Calls that pay coins for watching advertisements. The back end can't check whether a game has really shown one, so
/// it limits the coins.
void add_ad_calls(BackEnd& back_end);
