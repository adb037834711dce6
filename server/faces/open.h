/*
 * Declares open_faces, which takes BackEnd by reference, so a forward declaration is enough.
 */
#pragma once
class BackEnd;

void open_faces(BackEnd& back_end);
