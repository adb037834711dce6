/*
 * Declares the function that starts events and registers their calls.
 */
#pragma once
class BackEnd;

void open_events(BackEnd& back_end);
