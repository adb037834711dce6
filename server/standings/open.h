/*
 * Declares the call that opens the standings on a back end.
 */
#pragma once
class BackEnd;

void open_standings(BackEnd& back_end);
