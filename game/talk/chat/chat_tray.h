#pragma once
#include "engine/ui/containers.h"

class ScrollView;

/// Buttons that send something with one tap: emotes, and phrases below them.
class ChatTray : public Column {
public:
    static constexpr float EMOTE_BUTTON_SIZE = 44, CHIP_HEIGHT = 40;

    ChatTray();
    /// Shows emotes and phrases on one line, for screens with little height.
    void set_merged(bool merged);
    bool is_merged() const;

private:
    void _add_emotes(Row& row);
    void _add_phrases(Row& row);

    ScrollView& _strip;
    Row& _phrases_beside;
    ScrollView& _phrases_below;
};
