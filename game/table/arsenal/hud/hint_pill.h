#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/arsenal/hud/item_glyph.h"

/// A single message beside the board: how to use the chosen item, or why something isn't possible. Its buttons confirm
/// or cancel. They are within reach of the thumb and cover no cell.
class HintPill : public PanelBox, public Closable, public Openable {
public:
    struct Hint {
        std::string text;
        ItemId item = ItemId::NONE; ///< its icon is shown before the text
        bool is_bad = false; ///< the text is red, because something isn't possible
        bool can_cancel = false; ///< there is a cancel button
        std::string confirm = {}; ///< text of the confirm button; empty for none
        bool operator==(const Hint&) const = default;
    };

    HintPill();
    /// Shows the hint until `withdraw` is called.
    void tell(Hint hint);
    /// Shows a text for a moment, then the previous hint again.
    void flash(std::string text, bool is_bad = false);
    void withdraw();
    /// Empty while nothing is shown.
    std::string text() const { return is_visible() ? _label.text() : ""; }
    /// Puts the buttons below the text if it would get too narrow beside them. `width` is all that the pill can take.
    void fit(float width);
    /// The back button cancels.
    void close() override { cancelled.emit(); }
    bool is_open() const override { return is_shown() && _cancel.is_visible(); }
    Signal<> confirmed;
    Signal<> cancelled;

private:
    void _show(const Hint& hint);

    std::optional<Hint> _lasting_hint;
    float _room = 0; ///< the width that it can take
    Box& _parts = add<Box>(Box::ROW, 8.f);
    Row& _message = _parts.add<Row>(8.f);
    ItemGlyph& _glyph = _message.add<ItemGlyph>(ItemId::NONE, 28.f);
    Label& _label = _message.add<Label>("", "BodyS");
    Row& _buttons = _parts.add<Row>(6.f);
    Button& _confirm = add_part<Button>(_buttons, "TapConfirm", "", "CtaPrimary");
    IconButton& _cancel = add_part<IconButton>(_buttons, "CancelButton", "close");
    Tween _fading;
    Timer _flash_timer;
};
