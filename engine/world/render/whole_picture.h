#pragma once

/// Runs the shader in use over every pixel: its `corner`, at location 0, goes from −1 to 1 across the picture.
void fill_picture();
