#pragma once
#include <span>
#include <string_view>

/// Something to learn about the game, as a tip tells it.
struct Concept {
    std::string_view id, title, icon, rule_topic, body;

    static std::span<const Concept> all();
    /// Nothing when there is none of that id.
    static const Concept* find(std::string_view id);
};
