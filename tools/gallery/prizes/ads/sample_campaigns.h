#pragma once
class BackEnd;

/// Publishes campaigns for developers to look at while nobody has booked any: two advertisements, and six banners for
/// events.
void publish_sample_campaigns(BackEnd& back_end);
/// Adds the three events that these banners belong to.
void add_sample_events(BackEnd& back_end);
