/*
 * Declares the function that adds reports and sanctions to a back end.
 */
#pragma once
class BackEnd;

void open_safety(BackEnd& back_end);
