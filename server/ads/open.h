/*
 * Declares the function that adds advertising to a back end.
 */
#pragma once
class BackEnd;

void open_ads(BackEnd& back_end);
