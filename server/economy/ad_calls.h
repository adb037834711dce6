#pragma once
class BackEnd;

/// Calls that pay coins for advertisements. Games show them first and ask afterwards, so the back end limits what they
/// can bring.
void add_ad_calls(BackEnd& back_end);
