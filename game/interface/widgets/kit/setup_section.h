#pragma once
#include "engine/ui/containers.h"

class Label;
class PanelBox;
class Tray;

/// A numbered step of a set-up screen: its number on a disc, a title, a short explanation, and space for the options.
class SetupSection : public Column {
public:
    explicit SetupSection(int step = 1, std::string title = "", std::string subtitle = "");
    void set_step(int step);
    void set_title(std::string title);
    void set_subtitle(std::string subtitle);
    Column& body() const { return _body; }
    /// Draws attention to the number by a short animation.
    void pulse();

private:
    PanelBox& _badge;
    Label& _step;
    Label& _title;
    Tray& _explanation; ///< has a background, since these screens lie over a picture
    Label& _subtitle;
    Column& _body;
};
