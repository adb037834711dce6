#pragma once
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/accounts/sign_in/provider_sign_in.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/part.h"

/// The screen for signing in and for creating an account, by e-mail and password or with a provider. Afterwards, it
/// returns to the screen that opened it.
class AccountScreen : public Control, public AccountDoor {
public:
    static constexpr float CARD_MAX_WIDTH = 440, CARD_MAX_WIDTH_LANDSCAPE = 760, TWO_COLUMNS_MIN_WIDTH = 520;
    static constexpr int MIN_PASSWORD_LENGTH = 8;
    enum Mode { LOGIN, SIGNUP };

    AccountScreen();

    // Error messages for the player; "" if the value is valid
    static std::string email_error(std::string_view email);
    static std::string password_error(std::string_view password, bool signup);
    static std::string confirm_error(std::string_view password, std::string_view confirmation);

private:
    /// A provider that is offered next to the form.
    struct Provider {
        const char *label, *icon, *usual_error;
        ProviderSignIn* (*service)();
        Task<NetworkManager::Outcome> (*authenticate)(const SignInResult& proof);
    };
    static const std::array<Provider, 4> PROVIDERS;

    /// A text field and its error message.
    struct Field {
        Field(Node& parent, const char* name, const char* placeholder);
        /// Shows the message below the field, or hides it if it is "".
        void show_error(const std::string& message);
        Column& column;
        Row& row;
        TextField& edit;
        Label& error;
        float reserved_width = 0; ///< space for a button at the right end
    };

    void ready() override;
    void resize() override { _lay_out(); }
    void _lay_out();
    void _add_tabs();
    void _add_form();
    void _add_providers();
    void _wire_fields();

    void _apply_mode(Mode mode);
    void _refresh_hint();
    void _refresh_errors();
    void _set_busy(bool is_busy);
    void _reveal(bool is_shown);
    void _finish(const NetworkManager::Outcome& outcome);
    Task<> _submit();
    Task<> _sign_in_with(std::size_t provider);

    Mode _mode = LOGIN;
    bool _busy = false, _email_touched = false, _password_touched = false;

    Panel& _ground = add<Panel>("Surface0");
    Lamp& _lamp = add<Lamp>();
    ScrollView& _scroll = add<ScrollView>();
    Margin& _content = add_part<Margin>(_scroll, "Content");
    Margin& _frame = _content.add<Margin>();
    Box& _card = add_part<Box>(_frame, "Card", Box::COLUMN, 20.f);
    Column& _main = add_part<Column>(_card, "MainColumn", 12.f);
    Column& _side = add_part<Column>(_card, "SideColumn", 12.f);
    Column& _heading = add_part<Column>(_main, "Heading", 8.f);
    std::array<Button*, 2> _tabs{};
    Label* _subtitle = nullptr;
    Label* _hint = nullptr;
    Field _email{_main, "Email", "Ton adresse e-mail"};
    Field _password{_main, "Password", ""};
    Label& _help =
        add_part<Label>(_main, "PasswordHelp", "Choisis-le long : une petite phrase, par exemple.", "Caption");
    Field _confirmation{_main, "Confirmation", "Encore une fois"};
    Label& _error = add_part<Label>(_main, "ErrorLabel", "", "BodyM");
    Button* _reveal_toggle = nullptr;
    Button* _submit_button = nullptr;
    Button* _back_button = nullptr;
    std::array<Button*, 4> _provider_buttons{}; ///< null if the provider is not offered
    EmptyState* _illustration = nullptr; ///< next to the form if no provider is offered
    TopBar& _top_bar = add_part<TopBar>(*this, "TopBar", "Mon compte");
};
