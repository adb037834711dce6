#pragma once
#include "engine/ui/widgets/label.h"

/// A Label in several colours and weights, whose lines break at words. Never reads markup. A long log is made of one
/// for each line, as each addition measures the whole text anew.
class RichText : public Label {
public:
    explicit RichText(std::string variation = "");
    /// Adds to the last line; a line break in the text begins a new one.
    void append(const TextRun& run) { block().append(run); }
    void append(std::string text) { append(TextRun{std::move(text)}); }
    void clear() { set_text(""); }
};
