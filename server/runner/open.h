/*
 * Declares the function that adds races to a back end.
 */
#pragma once

class BackEnd;

void open_runner(BackEnd& back_end);
