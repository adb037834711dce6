/*
 * Declares the function that starts missions and adds their call.
 */
#pragma once
class BackEnd;

void open_missions(BackEnd& back_end);
