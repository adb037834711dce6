/*
 * Declares the entry point for clubs, for which a forward declaration suffices.
 */
#pragma once
class BackEnd;

void open_clubs(BackEnd& back_end);
