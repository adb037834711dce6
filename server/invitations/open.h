/*
 * Declares the function that starts invitations and registers their calls.
 */
#pragma once
class BackEnd;

void open_invitations(BackEnd& back_end);
