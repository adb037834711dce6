/*
 * Declares the function that adds the stake tables to a back end.
 */
#pragma once
class BackEnd;

void open_stakes(BackEnd& back_end);
