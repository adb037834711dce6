#pragma once
class BackEnd;

/// Calls to sign in, stay signed in and sign out, and to add and remove ways to sign in.
void add_sign_in_calls(BackEnd& back_end);
