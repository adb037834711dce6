#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"

// What the pages of the theme preview are put together from.

/// A titled part of the page; gives the room below the title.
Column& add_section(Column& page, std::string title);
Label& add_text(Node& parent, std::string text, std::string variation, std::string_view token = "text_primary");
/// A specimen over the line that says what it shows.
Column& add_case(Node& parent, std::string caption);

/// Colours, texts, surfaces, distances: everything that the theme names.
void add_tokens(Column& page);
/// What single screens ask the theme for, put together as there: rarities, a conversation, the match.
void add_looks(Column& page);
/// The shared widgets as screens use them.
void add_components(Column& page);
