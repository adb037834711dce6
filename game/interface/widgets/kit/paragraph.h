#pragma once
#include "engine/ui/widgets/label.h"

/// A text that uses the available width and takes as many lines as necessary.
class Paragraph : public Label {
public:
    explicit Paragraph(std::string text = "", std::string variation = "BodyS")
        : Label(std::move(text), std::move(variation))
    {
        set_wrap(true);
    }
};
