#pragma once
#include "engine/ui/widgets/button.h"

/// Turns off what another player says, and on again.
class VoiceMuteButton final : public Button {
public:
    explicit VoiceMuteButton(std::string user_id);

private:
    void refresh();

    const std::string _user_id;
};
