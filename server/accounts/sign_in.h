#pragma once
class BackEnd;

/// Signing in, staying so and signing out; adding and taking away ways to sign in.
void add_sign_in_calls(BackEnd& back_end);
