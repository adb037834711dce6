/*
 * Declares the function that starts the economy and adds its calls.
 */
#pragma once
class BackEnd;

void open_economy(BackEnd& back_end);
