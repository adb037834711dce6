/*
 * Declares the function that provides the sign-in pages during development.
 */
#pragma once
class BackEnd;

void open_providers(BackEnd& back_end);
