/*
 * Declares the function that starts live figures and registers their calls.
 */
#pragma once
class BackEnd;

void open_live(BackEnd& back_end);
