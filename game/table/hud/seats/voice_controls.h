#pragma once
#include "engine/ui/control.h"

class Button;

/// Shows whether the player of a seat can be heard. It covers the control that stands for the player, a plate or a
/// place at a table, and may set its tooltip.
class VoiceBadge : public Control {
public:
    /// `seat` is -1 if nobody sits there.
    virtual void show_seat(int seat) = 0;
};

/// Switches the player's own microphone.
class MicrophoneButton : public Control {
public:
    /// True while the button is pressed or the microphone is open: the button must then stay in reach.
    virtual bool is_in_use() const = 0;
};

/// Creates the controls of the voice chat. Implemented by the voice module; without it, there are none.
class VoiceControls {
public:
    virtual std::unique_ptr<VoiceBadge> make_badge() = 0;
    /// The button hides itself if there is nobody to talk to. With `require_channel`, it also hides while nobody is
    /// connected by voice.
    virtual std::unique_ptr<MicrophoneButton> make_microphone(bool require_channel) = 0;
    /// Creates a button that mutes another player. Returns null if the player can't be heard.
    virtual std::unique_ptr<Button> make_mute_button(const std::string& user_id);

    /// Adds a badge over `chip`. Returns null without a voice chat.
    static VoiceBadge* add_badge(Control& chip);
    /// Adds the button to `parent` as its child number `index`. Returns null without a voice chat.
    static MicrophoneButton* add_microphone(Node& parent, int index, bool require_channel = false);

protected:
    ~VoiceControls() = default;
};
