#pragma once
#include "engine/ui/theme.h"

/// The game's own look: a deep blue night, warm yellow, round shapes under soft light.
///
/// Colours, distances and shadows stand in the type "Tokens" by name; texts, buttons and surfaces are variations of the
/// widgets' types, named after their role: "TitleM", "CtaPrimary", "Surface2".
std::shared_ptr<const Theme> game_theme();
/// Letters and signs for light ground; set on the control that is it, for all that it holds.
std::shared_ptr<const Theme> on_paper();
