/*
 * Builds the emote and phrase buttons from GameChatCatalog and hands each tap straight to
 * GameChatManager, without showing a result itself. The phrases are created twice, once beside the
 * emotes in the same scroll view and once in a scroll view below. Later calls of set_merged() only
 * switch which copy is visible, so the panel can call it repeatedly while it measures heights.
 */
#include "game/talk/chat/chat_tray.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/part.h"
#include "game/shared/identity/game_chat_catalog.h"
#include "game/talk/chat/game_chat_manager.h"

// Returns the row for the phrases, because `_phrases_beside` is a reference and needs it at once.
// The emote row is found later by its name.
static Row& _add_strip(ScrollView& scroll)
{
    auto& strip = add_part<Row>(scroll, "EmoteStrip", 6.f);
    add_part<Row>(strip, "EmoteRow", 0.f).set_horizontal(Align::FILL, 1);
    return strip.add<Row>(6);
}

ChatTray::ChatTray()
    : Column(4),
      _strip(add_part<ScrollView>(*this, "EmoteScroll", ScrollView::HORIZONTAL)),
      _phrases_beside(_add_strip(_strip)),
      _phrases_below(add_part<ScrollView>(*this, "QuickChatScroll", ScrollView::HORIZONTAL))
{
    _strip.set_bar(false);
    _phrases_below.set_bar(false);
    _add_emotes(*find<Row>("EmoteRow"));
    _add_phrases(_phrases_beside);
    _add_phrases(add_part<Row>(_phrases_below, "QuickChatRow", 6.f));
    set_merged(false);
}

void ChatTray::_add_emotes(Row& row)
{
    constexpr float ICON = 28;
    for (const std::string_view emote : GameChatCatalog::EMOTES) {
        auto& button = row.add<Button>("", "ChatEmote");
        IconCatalog::decorate_button(button, "", emote, ICON);
        button.set_minimum_size(Vec2(EMOTE_BUTTON_SIZE));
        button.set_horizontal(Align::FILL, 1);
        button.set_focus_mode(FocusMode::NONE); // it would close the keyboard
        // Only a view is captured, so the catalog's text must outlive the button. The string is
        // made at each tap.
        button.pressed.connect(this, [emote] { service<GameChatManager>().send_emote(std::string(emote)); });
    }
}

void ChatTray::_add_phrases(Row& row)
{
    constexpr float ICON = 20;
    for (const auto& phrase : GameChatCatalog::QUICK_CHATS) {
        auto& chip = row.add<Button>("", "ChatChip");
        IconCatalog::decorate_button(chip, phrase.label, phrase.icon, ICON);
        chip.set_minimum_size({0, CHIP_HEIGHT});
        chip.set_vertical(Align::CENTER);
        chip.set_focus_mode(FocusMode::NONE);
        chip.pressed.connect(this, [id = phrase.id] { service<GameChatManager>().send_quick(std::string(id)); });
    }
}

void ChatTray::set_merged(bool merged)
{
    // Exactly one copy is switched on, and is_merged() reads the mode back from it.
    _phrases_beside.set_visible(merged);
    _phrases_below.set_visible(!merged);
}

bool ChatTray::is_merged() const
{
    return _phrases_beside.is_visible();
}
