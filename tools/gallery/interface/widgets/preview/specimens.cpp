/*
 * Provides the shared helpers that attach titled sections, coloured labels and captioned examples
 * to a parent and return the part that the caller continues with.
 */
#include "tools/gallery/interface/widgets/preview/specimens.h"
#include "game/interface/theme/tokens.h"

Column& add_section(Column& page, std::string title)
{
    auto& section = page.add<Column>(Tokens::number("space_3"));
    add_text(section, std::move(title), "TitleM").set_wrap(true);
    return section;
}

Label& add_text(Node& parent, std::string text, std::string variation, std::string_view token)
{
    auto& label = parent.add<Label>(std::move(text), std::move(variation));
    label.override_theme("text", Tokens::color(token));
    return label;
}

Column& add_case(Node& parent, std::string caption)
{
    auto& column = parent.add<Column>(Tokens::number("space_1"));
    // The inner column is added before the caption, so whatever the caller puts in later still
    // stands above it.
    auto& specimen = column.add<Column>(0);
    add_text(column, std::move(caption), "Caption", "text_muted").set_wrap(true);
    return specimen;
}
