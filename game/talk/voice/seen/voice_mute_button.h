#pragma once
#include "engine/ui/widgets/button.h"

/// Mutes another player's voice, or unmutes it.
class VoiceMuteButton final : public Button {
public:
    explicit VoiceMuteButton(std::string user_id);

private:
    void refresh();

    const std::string _user_id;
};
