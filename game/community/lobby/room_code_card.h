#pragma once
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

/// The code by which others find the room: to be read out, copied or sent.
class RoomCodeCard : public PanelBox {
public:
    RoomCodeCard();
    /// Hidden without one.
    void set_code(const std::string& code);
    const std::string& code() const { return _code; }
    /// Puts an invitation with the code on the clipboard.
    void share();

    Signal<std::string> copied; ///< what to tell the player

protected:
    void resize() override;

private:
    void _copy(const std::string& text, const char* told);

    Label& _label;
    std::string _code;
};
