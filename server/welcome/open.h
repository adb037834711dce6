/*
 * Declares the call that adds the invitation pages to the server.
 */
#pragma once
class BackEnd;

void open_welcome(BackEnd& back_end);
