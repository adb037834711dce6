#pragma once

class Tree;

/// Provides `RewardedAds`, with which other modules offer advertisements.
void open_ads(Tree& tree);
