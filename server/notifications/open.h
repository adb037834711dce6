/*
 * Declares the function that starts notifications and adds their calls.
 */
#pragma once
class BackEnd;

void open_notifications(BackEnd& back_end);
