#pragma once
class BackEnd;

/// While nobody has booked anything, developers have this to look at: two advertisements, and six banners for events.
void publish_sample_campaigns(BackEnd& back_end);
/// The three events that have these banners join the others.
void add_sample_events(BackEnd& back_end);
