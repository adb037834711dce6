#pragma once
#include "game/interface/navigation/rule_help.h"
#include "game/interface/widgets/kit/icon_button.h"

/// A button that opens the rule book, for the bar of a screen whose rules may need explaining. Hidden if there is no
/// book.
class RuleHelpButton : public IconButton {
public:
    explicit RuleHelpButton(std::string topic = "") : IconButton("help"), _topic(std::move(topic))
    {
        set_tooltip("Règles du jeu");
    }

private:
    void ready() override
    {
        set_visible(RuleHelp::is_available());
        pressed.connect(this, [this] { service<RuleHelp>().open(_topic); });
    }

    const std::string _topic;
};
