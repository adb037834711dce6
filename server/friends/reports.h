#pragma once
class BackEnd;

/// What players report of others, for whoever looks after the back end: table `reports`.
void add_report_calls(BackEnd& back_end);
