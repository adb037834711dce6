/*
 * Declares the call that opens tournaments on a given back end.
 */
#pragma once
class BackEnd;

void open_tournaments(BackEnd& back_end);
