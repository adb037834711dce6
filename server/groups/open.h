/*
 * Declares one function; the forward declaration spares includers the back end's header.
 */
#pragma once
class BackEnd;

void open_groups(BackEnd& back_end);
