/*
 * Declares the function by which a back end gets its accounts.
 */
#pragma once
class BackEnd;

void open_accounts(BackEnd& back_end);
