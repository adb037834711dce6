#pragma once

class Tree;

/// "scenes/test/ad_own": the game's own picture; "ad_campaign": one that leads to a page; "ad_offer": the network's is
/// offered; "ad_banners": those of an event.
void open_gallery_ads(Tree& tree);
