/*
 * Declares the function that adds reactions and their decks to a back end.
 */
#pragma once
class BackEnd;

void open_reactions(BackEnd& back_end);
