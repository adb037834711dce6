/*
 * Declares the two steps by which the gallery registers its looks.
 */
#pragma once

void add_sheets();
void add_looks_in_play();
