/*
 * Declares the one function that adds the wheel to a back end.
 */
#pragma once
class BackEnd;

void open_wheel(BackEnd& back_end);
