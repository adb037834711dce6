#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/arsenal/hud/item_glyph.h"

/// One voice beside the board: what to do with the item in hand, or why something can't be done. Its buttons confirm or
/// cancel, where the thumb is and no cell lies beneath.
class HintPill : public PanelBox, public Closable, public Openable {
public:
    struct Hint {
        std::string text;
        ItemId item = ItemId::NONE; ///< whose sign stands before the text
        bool is_bad = false;
        bool can_cancel = false;
        std::string confirm = {}; ///< on a button; none when empty
        bool operator==(const Hint&) const = default;
    };

    HintPill();
    /// Until it is hidden.
    void tell(Hint hint);
    /// For a moment; then what was told before.
    void flash(std::string text, bool is_bad = false);
    void hush();
    /// Empty while nothing is shown.
    std::string text() const { return is_visible() ? _label.text() : ""; }
    /// A question stands above its buttons.
    void set_narrow(bool is_narrow);
    /// Back means no.
    void close() override { cancelled.emit(); }
    bool is_open() const override { return is_shown() && _cancel.is_visible(); }
    Signal<> confirmed;
    Signal<> cancelled;

private:
    void _show(const Hint& hint);

    std::optional<Hint> _told;
    bool _is_narrow = false;
    Box& _parts = add<Box>(Box::ROW, 8.f);
    Row& _says = _parts.add<Row>(8.f);
    ItemGlyph& _glyph = _says.add<ItemGlyph>(ItemId::NONE, 28.f);
    Label& _label = _says.add<Label>("", "BodyS");
    Row& _asks = _parts.add<Row>(6.f);
    Button& _confirm = add_part<Button>(_asks, "TapConfirm", "", "CtaPrimary");
    IconButton& _cancel = add_part<IconButton>(_asks, "CancelButton", "close");
    Tween _fading;
    Timer _patience;
};
