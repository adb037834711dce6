#pragma once

/// For the beginning of a program. Whoever starts it may have closed its error stream: the log would go into whatever
/// is opened next, be it a save or the way to the display.
void keep_streams_open();
