#pragma once
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/arsenal/hud/item_card.h"
#include "game/table/arsenal/hud/item_panel.h"

/// Asks what to do with a new item if the bag is full. The player can drag its card onto the item to replace, touch
/// that item, or leave the new one.
class FullBagPanel : public ItemPanel {
public:
    FullBagPanel();
    void ask(ItemId item, Vec2 card_size);
    /// Emitted when the new item's card is dropped, with the point in interface coordinates.
    Signal<Vec2> dropped;
    Signal<> refused; ///< the player leaves the new item
    /// Moves the card back after a drop that replaced nothing.
    void take_back();

private:
    Column& _column = add<Column>(10.f);
    Row& _row = _column.add<Row>(12.f);
    ItemCard& _card = add_part<ItemCard>(_row, "NewItemCard");
    Column& _texts = _row.add<Column>(2.f);
    Label& _title = _texts.add<Label>("Sac plein", "TitleS");
    Label& _text = _texts.add<Label>("", "Caption");
    Label& _description = _column.add<Label>("", "BodyS");
    Button& _refuse = add_part<Button>(_column, "RefuseButton", "Laisser l'objet", "CtaSecondary");
    Vec2 _grabbed{0};
    Tween _returning;
};

/// Asks whether a pawn that has stopped on a portal goes through or stays.
class PortalPanel : public ItemPanel {
public:
    PortalPanel();
    /// The colour of portals, also on the board.
    static Color accent();
    /// `jump` is how many cells closer to its home the pawn would get; negative if farther away.
    void ask(int jump);
    /// Puts the two buttons beside each other if there is room, else one below the other.
    void fit();
    Signal<bool> answered; ///< true: the pawn goes through

private:
    Column& _column = add<Column>(10.f);
    Row& _row = _column.add<Row>(10.f);
    ItemGlyph& _glyph = _row.add<ItemGlyph>(ItemId::PORTAILS, 46.f);
    Column& _texts = _row.add<Column>(2.f);
    Label& _title = _texts.add<Label>("Traverser le portail ?", "TitleS");
    Label& _text = _texts.add<Label>("", "Caption");
    IconButton& _close = add_part<IconButton>(_row, "CloseButton", "close");
    Box& _answers = _column.add<Box>(Box::ROW, 8.f);
    Button& _no = add_part<Button>(_answers, "NoButton", "Non, rester", "CtaSecondary");
    Button& _yes = add_part<Button>(_answers, "YesButton", "Oui, traverser", "CtaPrimary");
};
