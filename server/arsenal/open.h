#pragma once

class BackEnd;

/// Lets matches be played with the items of the arsenal.
void open_arsenal(BackEnd& back_end);
