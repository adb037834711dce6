#pragma once
#include <algorithm>
#include <array>
#include <string_view>

/// The variants of a match, by the ids that messages and game setups use.
struct FreestyleVariant {
    static constexpr std::string_view NONE = "";
    static constexpr std::string_view ARSENAL = "arsenal";
    static constexpr std::string_view RUNNER = "runner";

    /// The texts about a variant that players see, in French.
    struct Info {
        std::string_view id, name, short_name, description;
        bool realtime; ///< a race without turns
    };
    static constexpr std::array<Info, 2> VARIANTS{{
        {ARSENAL, "Duri Vodaroviz: Arsenal", "Arsenal",
            "Des objets à ramasser et à utiliser : mine, turbo, reverseur, bouclier.", false},
        {RUNNER, "Duri Vodaroviz: Runner", "Runner",
            "Une course : les mêmes 4 dés pour tous, 15 secondes pour les jouer, des mines sur la piste. Aucune "
            "capture.",
            true},
    }};

    /// Returns null without a variant, and for an unknown one.
    static constexpr const Info* info(std::string_view id)
    {
        const auto found = std::ranges::find(VARIANTS, id, &Info::id);
        return found == VARIANTS.end() ? nullptr : &*found;
    }
    static constexpr bool is_known(std::string_view id) { return info(id) != nullptr; }
    static constexpr bool is_realtime(std::string_view id) { return is_known(id) && info(id)->realtime; }
};
