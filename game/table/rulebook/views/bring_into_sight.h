#pragma once

class Control;

/// Lets the page that holds `control` glide until all of it can be seen.
void bring_into_sight(Control& control);
