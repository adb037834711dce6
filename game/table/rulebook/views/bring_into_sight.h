#pragma once

class Control;

/// Scrolls the page around `control`, smoothly, until the whole control is visible.
void bring_into_sight(Control& control);
