#pragma once
#include "engine/ui/control.h"

class Button;

/// Tells of the player of one seat whether he can be heard. It lies over all of what stands for him, a chip or a place
/// at a table, whose tooltip it may set.
class VoiceBadge : public Control {
public:
    /// -1: nobody sits there.
    virtual void show_seat(int seat) = 0;
};

/// Switches the player's own microphone.
class MicrophoneButton : public Control {
public:
    /// Pressed, or open: it must stay in reach.
    virtual bool is_in_use() const = 0;
};

/// What is seen of the voice chat. Provided by the room for it; without it there is nothing to see.
class VoiceControls {
public:
    virtual std::unique_ptr<VoiceBadge> make_badge() = 0;
    /// It hides itself where nobody can be talked to. `require_channel`: also while nobody is connected by voice.
    virtual std::unique_ptr<MicrophoneButton> make_microphone(bool require_channel) = 0;
    /// Turns off what another player says, and on again; nothing where he can't be heard.
    virtual std::unique_ptr<Button> make_mute_button(const std::string& user_id);

    /// Puts a badge over `chip`; nothing without a voice chat.
    static VoiceBadge* add_badge(Control& chip);
    /// Puts the button at that place; nothing without a voice chat.
    static MicrophoneButton* add_microphone(Node& parent, int index, bool require_channel = false);

protected:
    ~VoiceControls() = default;
};
