#pragma once
#include "engine/scene/node.h"
#include <functional>

class Control;

/// What the settings screen can offer only once another room is there. That room fills in its part when it is opened;
/// whatever is left empty stays hidden:
///
///     service<SettingsOffers>().has_commentary = true;
class SettingsOffers : public Node {
public:
    bool has_commentary = false; ///< somebody comments on matches aloud
    bool has_mission_feedback = false; ///< missions are shown during a match
    bool has_friend_notices = false; ///< somebody tells when friends come online
    std::function<void()> reset_tutorial_tips;

    /// More sections, such as that of the voice chat; each is made anew for each screen.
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
