#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// A text in quotes in C++ code, and how it is used there. Adjacent quoted texts count as one.
struct CodeText {
    struct Call {
        std::string name; ///< such as "set_text" or "add<Label>"; "" for brackets without a name
        int argument = 0; ///< the argument that contains the text
    };
    std::string text;
    int line = 0;
    std::vector<Call> calls; ///< the calls around the text, the innermost one last
    std::string assigned_to; ///< "text" in `label.text = "…"`
    bool is_joined = false; ///< joined with something else by "+"
    bool is_compared = false; ///< stands behind "=="

    bool is_in(std::string_view call) const { return !calls.empty() && calls.back().name == call; }
};

/// Finds all texts except blocks, R"(…)", which contain nothing for players.
void find_code_texts(std::string_view code, const std::function<void(const CodeText&)>& found);
