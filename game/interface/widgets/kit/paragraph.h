#pragma once
#include "engine/ui/widgets/label.h"

/// A text as wide as there is room, on as many lines as it takes.
class Paragraph : public Label {
public:
    explicit Paragraph(std::string text = "", std::string variation = "BodyS")
        : Label(std::move(text), std::move(variation))
    {
        set_wrap(true);
    }
};
