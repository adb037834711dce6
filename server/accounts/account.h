#pragma once
class BackEnd;

/// A player's own account, and what others may read of it.
void add_account_calls(BackEnd& back_end);
