/*
 * Declares the function that adds the season pass to a back end.
 */
#pragma once
class BackEnd;

void open_season(BackEnd& back_end);
