/*
 * Builds a card with the room code and two buttons, one for the bare code and one for a whole
 * invitation. `set_code` stores the code, writes a spaced version into the label and fits the
 * font. Both buttons end in `_copy` and start from the stored code, not from the label, so the
 * added spaces stay out of the clipboard.
 */
#include "game/community/lobby/room_code_card.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "game/connections/invitations/invite_link.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"

static Column& _add_texts(Row& row)
{
    auto& texts = row.add<Column>(0);
    texts.set_horizontal(Align::FILL, 1);
    texts.add<Label>("CODE DU SALON", "Caption");
    return texts;
}

RoomCodeCard::RoomCodeCard()
    : PanelBox("Surface1"),
      _label(add_part<Label>(_add_texts(add<Margin>(Sides{14, 8, 8, 8}).add<Row>(8)), "RoomCode", "", "BodyM"))
{
    set_name("RoomCodeCard");
    _label.set_translated(false);
    _label.set_cut(true);
    // From the label up to the text column, then to the row, where the buttons go beside the
    // texts.
    auto& row = *_label.parent()->parent();
    auto& copy = add_part<IconButton>(row, "CopyCodeButton", "content-copy");
    copy.set_tooltip("Copier le code");
    copy.pressed.connect(this, [this] { _copy(_code, "Code copié !"); });
    auto& share = add_part<IconButton>(row, "ShareCodeButton", "share-variant");
    share.set_tooltip("Copier une invitation à envoyer");
    share.pressed.connect(this, &RoomCodeCard::share);
    for (IconButton* button : {&copy, &share})
        button->set_vertical(Align::CENTER);
}

/// Splits the code into two halves, as people read it out.
static std::string _readable(const std::string& code)
{
    std::string text;
    // "ABCDEF" gets the wide space before index 3 and thin ones between the other letters. With an
    // odd length, the second half is the longer one.
    for (std::size_t i = 0; i < code.size(); i++)
        text += (i == 0 ? "" : i == code.size() / 2 ? "\u2002" : "\u200A") + code.substr(i, 1);
    return text;
}

void RoomCodeCard::set_code(const std::string& code)
{
    _code = code;
    _label.set_text(_readable(code));
    set_visible(!code.empty());
    // The new code may be wider or narrower than the last one, even though the card keeps its
    // size.
    resize();
}

/// Reduces the font size if there isn't enough room. This depends on the code, as some letters are wider than others.
void RoomCodeCard::resize()
{
    constexpr float SIZE = 34;
    // Back to full size before measuring; otherwise an earlier reduction would count twice.
    _label.override_theme("text_size", SIZE);
    const float share = _label.size().x / std::max(_label.natural_width(), 1.f);
    // With 170 units of room for a code of 200, the share is 0.85 and the size 28.9, rounded down
    // to 28 so that it still fits.
    if (share < 1)
        _label.override_theme("text_size", std::floor(SIZE * share));
}

void RoomCodeCard::share()
{
    _copy(InviteLink::share_text(_code), "Invitation copiée — colle-la où tu veux.");
}

void RoomCodeCard::_copy(const std::string& text, const char* message)
{
    auto* device = find_service<Device>();
    if (text.empty() || !device)
        return;
    device->set_clipboard(text);
    copied.emit(tr(message));
}
