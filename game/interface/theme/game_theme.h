#pragma once
#include "engine/ui/theme.h"

/// The game's own theme: a deep blue night, warm yellow, round shapes under soft light.
///
/// The type "Tokens" contains colours, distances and shadows by name. Texts, buttons and surfaces are variations of the
/// widgets' types, named after their role: "TitleM", "CtaPrimary", "Surface2".
std::shared_ptr<const Theme> game_theme();
/// Text and icon colours for a light background. Set this theme on the control that has the background; it also applies
/// to everything inside.
std::shared_ptr<const Theme> on_paper();
