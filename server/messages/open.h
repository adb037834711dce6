/*
 * Declares the function that starts messages and adds their calls.
 */
#pragma once
class BackEnd;

void open_messages(BackEnd& back_end);
