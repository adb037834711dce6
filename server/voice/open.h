/*
 * Declares the function that adds voice signalling to a back end.
 */
#pragma once
class BackEnd;

void open_voice(BackEnd& back_end);
