#pragma once
#include <algorithm>
#include <array>
#include <string_view>

/// The messages that players can send with one tap during an online match.
struct GameChatCatalog {
    struct QuickChat {
        std::string_view id;
        const char* label; ///< in French
        std::string_view icon;
    };
    static constexpr std::array QUICK_CHATS{
        QuickChat{"haha", "Haha !", "emoji_joy"},
        QuickChat{"nice", "Bien joué !", "emoji_fire"},
        QuickChat{"easy", "Trop facile", "emoji_cool"},
        QuickChat{"seriously", "Sérieux ?", "emoji_triumph"},
        QuickChat{"my_turn", "À mon tour !", "emoji_dice"},
        QuickChat{"gg", "GG !", "emoji_clap"},
        QuickChat{"respect", "Respect", "emoji_heart"},
    };
    /// Reactions refer to an emote by its index in this list.
    static constexpr std::array<std::string_view, 8> EMOTES{"😀", "😂", "😡", "😎", "😭", "🔥", "👏", "💀"};

    /// Returns null if there is no message with that id.
    static constexpr const QuickChat* find(std::string_view id)
    {
        const auto* found = std::ranges::find(QUICK_CHATS, id, &QuickChat::id);
        return found == QUICK_CHATS.end() ? nullptr : found;
    }
    static constexpr bool has_emote(std::string_view emoji) { return std::ranges::count(EMOTES, emoji) > 0; }
};
