#pragma once
class BackEnd;

/// Calls for a player's own account, and for what others may see of it.
void add_account_calls(BackEnd& back_end);
