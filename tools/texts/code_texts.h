#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// A text between quotes in C++ code, and what it is for there. Those that follow each other are one.
struct CodeText {
    struct Call {
        std::string name; ///< "set_text", "add<Label>"; "" for mere brackets
        int argument = 0; ///< the text stands in that one
    };
    std::string text;
    int line = 0;
    std::vector<Call> calls; ///< that it stands in, the innermost one last
    std::string assigned_to; ///< "text" in `label.text = "…"`
    bool is_joined = false; ///< by "+" with something else
    bool is_compared = false; ///< it stands behind "=="

    bool is_in(std::string_view call) const { return !calls.empty() && calls.back().name == call; }
};

/// Finds all of them but blocks, R"(…)", which hold no words for players.
void find_code_texts(std::string_view code, const std::function<void(const CodeText&)>& found);
