/*
 * Declares the function that starts looks and registers their call.
 */
#pragma once
class BackEnd;

void open_looks(BackEnd& back_end);
