/*
 * Declares open_friends, which starts these parts and registers their calls.
 */
#pragma once
class BackEnd;

void open_friends(BackEnd& back_end);
