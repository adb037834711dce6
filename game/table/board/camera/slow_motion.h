#pragma once
class WorldView;

/// How many seconds the picture of a world can stay as it is while things in it move by so many interface units a
/// second: nobody sees them go by little more than a pixel, and the device stays cool.
double next_picture_after(const WorldView& view, float units_a_second);
