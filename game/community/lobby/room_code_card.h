#pragma once
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

/// Shows the code with which others find the room. It can be read out, copied or sent.
class RoomCodeCard : public PanelBox {
public:
    RoomCodeCard();
    /// Hides the card if the code is "".
    void set_code(const std::string& code);
    const std::string& code() const { return _code; }
    /// Puts an invitation with the code on the clipboard.
    void share();

    Signal<std::string> copied; ///< the message for the player

protected:
    void resize() override;

private:
    void _copy(const std::string& text, const char* message);

    Label& _label;
    std::string _code;
};
