#pragma once
#include "engine/ui/containers.h"
#include "game/belongings/looks/cosmetic_preview.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// A dialog that shows a skin, a yard or an emote from all sides, with its name, kind and at most one action:
///
///     if (auto payload = CosmeticPreviewPayload::for_item(id))
///         _modal.open_item(*payload, tr("Acheter · %d", price), "gem");
class CosmeticPreviewModal : public ModalBase {
public:
    static constexpr double SPIN_DEGREES_PER_SECOND = 16;

    CosmeticPreviewModal();
    /// Without an action, the dialog can only be closed.
    void open_item(const CosmeticPreviewPayload& payload, std::string action_text = "", std::string action_icon = "");

    Signal<> closed; ///< emitted however the dialog was closed
    Signal<> confirmed; ///< emitted after `closed`, if the action was pressed

private:
    void ready() override;
    void _dismiss() override;
    void _fit();

    Box& _body;
    CosmeticPreview& _preview;
    Column& _info;
    Label& _kind;
    Label& _subtitle;
    Label& _detail;
    Button& _replay;
    bool _has_action = false, _is_confirmed = false;
};
