#pragma once
#include "engine/ui/containers.h"

class ScrollView;

/// What can be said with one tap: emotes, and phrases below them.
class ChatTray : public Column {
public:
    static constexpr float EMOTE_BUTTON_SIZE = 44, CHIP_HEIGHT = 40;

    ChatTray();
    /// All on one line, where there is little height.
    void set_merged(bool merged);
    bool is_merged() const;

private:
    void _add_emotes(Row& row);
    void _add_phrases(Row& row);

    ScrollView& _strip;
    Row& _phrases_beside;
    ScrollView& _phrases_below;
};
