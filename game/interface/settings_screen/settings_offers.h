#pragma once
#include "engine/scene/node.h"
#include <functional>

class Control;

/// The parts of the settings screen that depend on other modules. Each module fills in its part when it is opened.
/// Whatever is left empty stays hidden:
///
///     service<SettingsOffers>().has_commentary = true;
class SettingsOffers : public Node {
public:
    bool has_commentary = false; ///< matches have a commentator
    bool has_mission_feedback = false; ///< missions are shown during a match
    bool has_friend_notices = false; ///< the player is told when friends come online
    std::function<void()> reset_tutorial_tips;

    /// More sections, such as that of the voice chat. They are created again for each screen.
    std::vector<std::function<std::unique_ptr<Control>()>> sections;

    // The player's account
    struct Answer {
        bool ok = false;
        std::string error; ///< for the player, in French
    };
    std::function<Task<Answer>()> delete_account;
    std::function<void()> wipe_local_profile;

    // Pages on the web
    std::string privacy_policy_url, terms_url, account_deletion_url;
};
