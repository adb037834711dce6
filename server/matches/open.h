/*
 * Declares the call that starts online matches on a back end.
 */
#pragma once
class BackEnd;

void open_matches(BackEnd& back_end);
