#pragma once

/// Registers "scenes/test/gallery": every widget in every state, every style box, texts of many scripts.
void add_gallery();
