#pragma once

class BackEnd;

/// Lets matches be played with the arsenal's items.
void open_arsenal(BackEnd& back_end);
