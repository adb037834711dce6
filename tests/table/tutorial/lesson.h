#pragma once
#include "engine/files/config_file.h"
#include "game/interface/navigation/open.h"
#include "game/interface/settings_screen/open.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/table/tutorial/guided_tutorial_flow.h"
#include "game/table/tutorial/open.h"
#include "game/table/tutorial/tutorial_file.h"
#include "game/table/tutorial/tutorial_manager.h"
#include "game/table/tutorial/tutorial_popup.h"
#include "tests/table/hud/table.h"

/// A new player's first match. Records all messages of the tutorial.
struct Lesson : HudTable {
    Lesson()
    {
        open_navigation(tree);
        open_settings_screen(tree);
        open_tutorial(tree);
        tips = &service<TutorialManager>();
        guide = &service<GuidedTutorialFlow>();
        popup = tips->all<TutorialPopup>()[0];
        tips->concept_shown.connect(tips, [this](const std::string& id) { messages.push_back(id); });
        service<GameEvents>().tutorial_congrats.connect(
            tips, [this](const std::string&) { messages.push_back("bravo"); });
    }
    /// Returns a value that the tutorial has saved on this device.
    static bool stored(std::string_view section, std::string_view key)
    {
        return bool_in(ConfigFile(TUTORIAL_FILE).section(section), key);
    }
    /// Returns the ids of all messages since the last call.
    std::vector<std::string> take_messages() { return std::exchange(messages, {}); }

    TutorialManager* tips;
    GuidedTutorialFlow* guide;
    TutorialPopup* popup;
    std::vector<std::string> messages; ///< ids; "bravo" stands for all congratulations
};
