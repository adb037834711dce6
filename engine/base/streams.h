#pragma once

/// Replaces closed standard streams by "/dev/null". Call it at the start of a program: the next file to be opened, such
/// as a save or the connection to the display, would otherwise become the error stream and receive the log.
void keep_streams_open();
