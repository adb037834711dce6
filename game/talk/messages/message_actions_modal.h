#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// The actions for a message of a conversation. Made for one message, and deleted when it closes.
class MessageActionsModal : public ModalBase {
public:
    static constexpr int PREVIEW_LENGTH = 160; ///< characters

    MessageActionsModal();
    void open_for(const ChannelMessage& message, bool is_own, bool can_retry, bool can_delete, bool can_report);
    void close();

    Signal<std::string> action_chosen; ///< "copy", "retry", "delete" or "report"

protected:
    void _dismiss() override { close(); }

private:
    Button& _add_action(
        std::string name, std::string text, std::string_view icon, std::string variation, const std::string& action);

    Box& _content;
    Label& _preview;
    Button &_copy, &_retry, &_delete, &_report;
};
