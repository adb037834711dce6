#pragma once
#include "engine/ui/widgets/label.h"

/// A Label with several colours and weights, which wraps lines at words. Never interprets markup. For a long log, use
/// one for each line, since every addition measures the whole text again.
class RichText : public Label {
public:
    explicit RichText(std::string variation = "");
    /// Adds to the last line; a line break in the text begins a new one.
    void append(const TextRun& run) { block().append(run); }
    void append(std::string text) { append(TextRun{std::move(text)}); }
    void clear() { set_text(""); }
};
