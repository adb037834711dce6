#pragma once
class BackEnd;

/// Coins for advertisements. Games show them first and ask then, so the back end limits what they can bring.
void add_ad_calls(BackEnd& back_end);
