#pragma once

class Tree;

/// "scenes/test/ad_own": the game's own advertisement; "ad_campaign": a campaign that leads to a page; "ad_offer": the
/// offer of an advertisement from the network; "ad_banners": the banners of an event.
void open_gallery_ads(Tree& tree);
