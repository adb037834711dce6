#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/dialogs/abilities.h"

class Button;
class Column;
class ScrollView;

/// A titled panel beside the board, which its button or the back action closes.
class SidePanel : public PanelBox, public Closable {
public:
    explicit SidePanel(std::string title);
    void close() override { hide(); }

protected:
    Column& column() const { return _column; }
    ScrollView& scroll() const { return _scroll; }
    Button& close_button() const { return _close; }

private:
    Column& _column;
    Button& _close;
    ScrollView& _scroll;
};
