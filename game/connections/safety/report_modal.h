#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class ButtonGroup;
class TextField;

/// Reports a player, or one of their messages, to those who look after the game. This doesn't block the player. Create
/// one for each report:
///
///     add<ReportModal>().open_for_player(user_id, display_name);
class ReportModal : public ModalBase {
public:
    static constexpr std::string_view SCENE = "ui/social/report_modal";
    static constexpr int MAX_DETAILS_LENGTH = 300;

    ReportModal();
    void open_for_player(const std::string& user_id, const std::string& display_name);
    void open_for_message(const std::string& user_id, const std::string& display_name, const std::string& channel_id,
        const std::string& message_id, const std::string& message_text);
    void close();

    Signal<> reported;

protected:
    void _dismiss() override { close(); }

private:
    void _open(const std::string& title, const std::string& subtitle);
    void _show_reason();
    Task<> _send();

    struct Subject {
        std::string user_id, channel_id = {}, message_id = {}, message_text = {};
    };
    Subject _subject;
    Label& _subtitle;
    std::shared_ptr<ButtonGroup> _reasons;
    TextField& _details;
    Label& _error;
    bool _is_sending = false;
};
