#pragma once

/// Runs the current shader for every pixel. Its input `corner`, at location 0, goes from −1 to 1 across the picture.
void fill_picture();
