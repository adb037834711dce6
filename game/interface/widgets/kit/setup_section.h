#pragma once
#include "engine/ui/containers.h"

class Label;
class PanelBox;
class Tray;

/// A numbered step of a set-up screen: its number on a disc, a title, a word of explanation, and room for the choice.
class SetupSection : public Column {
public:
    explicit SetupSection(int step = 1, std::string title = "", std::string subtitle = "");
    void set_step(int step);
    void set_title(std::string title);
    void set_subtitle(std::string subtitle);
    Column& body() const { return _body; }
    /// Draws the eye to its number.
    void pulse();

private:
    PanelBox& _badge;
    Label& _step;
    Label& _title;
    Tray& _explanation; ///< has a ground: these screens lie over a picture
    Label& _subtitle;
    Column& _body;
};
