/*
 * Declares the function that starts the configuration and its call.
 */
#pragma once
class BackEnd;

void open_configuration(BackEnd& back_end);
