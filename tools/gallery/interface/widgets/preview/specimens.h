#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"

// The building blocks of the theme preview.

/// Adds a section with a title, and returns the column below the title.
Column& add_section(Column& page, std::string title);
Label& add_text(Node& parent, std::string text, std::string variation, std::string_view token = "text_primary");
/// Adds an example with a caption below it. Returns the column for the example.
Column& add_case(Node& parent, std::string caption);

/// Adds everything that the theme names: colours, text styles, surfaces and distances.
void add_tokens(Column& page);
/// Adds examples that single screens build from the theme: rarities, a conversation and parts of the match.
void add_looks(Column& page);
/// Adds the shared widgets as screens use them.
void add_components(Column& page);
