#pragma once
class Tree;

/// "scenes/test/events": the list of events; "event_cup", "event_festival": the pages of two events; "event_home" and
/// "event_match": how an event appears on the home screen and in a match.
/// These scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_events(Tree& tree);
