/*
 * Lets the player log in or sign up by e-mail, or sign in through an outside provider. The
 * constructor builds the parts once; ready() picks the starting mode and binds the layout, which
 * moves the same parts between one and two columns. _apply_mode() and _refresh_errors() update
 * what depends on the mode and the typed text. _submit() and _sign_in_with() share the _busy flag,
 * lock the form while they wait and hand their outcome to _finish(), which leaves the screen or
 * shows the error.
 */
#include "game/home/accounts/account_screen.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "game/home/accounts/account_desk.h"
#include "game/home/accounts/sign_in/apple_sign_in.h"
#include "game/home/accounts/sign_in/facebook_sign_in.h"
#include "game/home/accounts/sign_in/game_center_sign_in.h"
#include "game/home/accounts/sign_in/google_sign_in.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ink.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/motion/button_juice.h"

using Outcome = NetworkManager::Outcome;

/// The button "Afficher" is inside the password field.
static constexpr float REVEAL_WIDTH = 104;

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

// A guest also has a session, so being authenticated isn't enough to tell that the player has an
// account.
static bool _is_signed_in_as_guest()
{
    return _network().is_authenticated() && _network().is_guest();
}

// One entry for each provider: label, icon, fallback error, the service that obtains the proof,
// and the call that passes it to the game's server. The services are looked up inside lambdas
// because this table is static and is filled before they are needed. The index of an entry is also
// its index in _provider_buttons. The proofs differ: Google and Apple use the id token, Facebook
// the access token and Game Center its payload.
const std::array<AccountScreen::Provider, 4> AccountScreen::PROVIDERS{{
    {"Google", "brand_google", "Connexion Google impossible.",
        [] { return static_cast<ProviderSignIn*>(&service<GoogleSignIn>()); },
        [](const SignInResult& proof) { return _network().authenticate_google_async(proof.id_token); }},
    {"Apple", "", "Connexion impossible.", [] { return static_cast<ProviderSignIn*>(&service<AppleSignIn>()); },
        [](const SignInResult& proof) { return _network().authenticate_apple_async(proof.id_token); }},
    {"Facebook", "brand_facebook", "Connexion impossible.",
        [] { return static_cast<ProviderSignIn*>(&service<FacebookSignIn>()); },
        [](const SignInResult& proof) { return _network().authenticate_facebook_async(proof.access_token); }},
    {"Game Center", "", "Connexion impossible.",
        [] { return static_cast<ProviderSignIn*>(&service<GameCenterSignIn>()); },
        [](const SignInResult& proof) { return _network().authenticate_game_center_async(proof.payload); }},
}};

// ---------------------------------------------------------------------------------------------------------------------
// Error messages

std::string AccountScreen::email_error(std::string_view email)
{
    const std::string address = trimmed(email);
    if (address.empty())
        return tr("Entre ton adresse e-mail.");
    // Splits at the first @ and looks for the last dot behind it. Without an @, `place` is empty
    // and the dot isn't found, so the address is invalid.
    const auto at = address.find('@');
    const std::string place = at == std::string::npos ? "" : address.substr(at + 1);
    const auto dot = place.rfind('.');
    // The dot must have something on both sides. For "exemple.fr" it is at 7 and dot + 1 is 8 of
    // 10, which passes; for "exemple." dot + 1 equals the size of 8, which fails.
    const bool is_valid = at != 0 && place.find('@') == std::string::npos && address.find(' ') == std::string::npos
        && dot != std::string::npos && dot != 0 && dot + 1 != place.size();
    return is_valid ? "" : tr("Adresse e-mail invalide (ex. zoe@exemple.fr)");
}

std::string AccountScreen::password_error(std::string_view password, bool signup)
{
    // Negative if the password is longer than needed. With a minimum of 8, five characters leave 3
    // missing. The length matters for signing up alone; a login accepts any password that isn't
    // empty and leaves the verdict to the server.
    const int missing = MIN_PASSWORD_LENGTH - text_length(password);
    if (password.empty())
        return tr("Entre un mot de passe.");
    return signup && missing > 0 ? tr("8 caractères minimum (encore %d).", missing) : "";
}

std::string AccountScreen::confirm_error(std::string_view password, std::string_view confirmation)
{
    // An empty confirmation is no error here, so that the message doesn't appear before the player
    // gets to that field. _submit() has to check for it separately.
    return confirmation.empty() || confirmation == password ? "" : tr("Les deux mots de passe ne correspondent pas.");
}

void AccountScreen::Field::show_error(const std::string& message)
{
    set_optional_text(error, message);
    for (const char* state : {"normal", "focus"}) {
        // The override must go before the box is read. Otherwise the box of the last call would
        // come back and the reserved width would be added again: 104, then 208, and so on with
        // each typed character.
        edit.clear_override<StyleBox>(state);
        StyleBox box = edit.theme_box(state);
        box.margin.right += reserved_width;
        // A box that is drawn by a paint or a texture keeps its look; then the message below is
        // the only sign of the error.
        if (!message.empty() && !box.paint && !box.texture) {
            box.border = Sides::all(2);
            box.border_color = {1, 0.45f, 0.42f};
        }
        edit.override_theme(state, box);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Building the screen

AccountScreen::Field::Field(Node& parent, const char* name, const char* placeholder)
    : column(parent.add<Column>(4)),
      row(add_part<Row>(column, std::string(name) + "Row", 4.f)),
      edit(add_part<TextField>(row, std::string(name) + "Edit", placeholder)),
      error(add_part<Label>(column, std::string(name) + "Error", "", "BodyS"))
{
    edit.set_horizontal(Align::FILL, 1);
    edit.set_minimum_size({0, 48});
    error.set_wrap(true);
    error.override_theme("text", Tokens::color("accent_danger"));
}

AccountScreen::AccountScreen()
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _lamp.place({0, 0, 1, 0.75f});
    _scroll.place(anchors::FULL);
    for (Column* column : {&_main, &_side})
        column->set_horizontal(Align::FILL, 1);
    for (Label* label : {&_help, &_error})
        label->set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));
    _top_bar.set_background(TopBar::NONE);
    // These methods create the parts behind the pointers _tabs, _hint, _subtitle, _submit_button
    // and others, which ready() relies on through _apply_mode() and _lay_out().
    _add_tabs();
    _add_form();
    _add_providers();
    _wire_fields();
    ButtonJuice::attach(*this);
}

void AccountScreen::_add_tabs()
{
    auto& track = add_part<PanelBox>(_heading, "ModeTabs", "");
    StyleBox ground = StyleBox::flat(ink::DARK.with_alpha(0.7f), 16);
    ground.margin = Sides::all(4);
    track.override_theme("panel", ground);
    auto& row = track.add<Row>(4);
    // Shared by both tabs, so that one of them is on at a time.
    const auto group = std::make_shared<ButtonGroup>();
    for (const Mode mode : {LOGIN, SIGNUP}) {
        auto& tab = add_part<Button>(row, mode == LOGIN ? "LoginTab" : "SignupTab",
            mode == LOGIN ? "Se connecter" : "Créer un compte", "CtaSecondary");
        tab.set_toggle(true);
        tab.set_group(group);
        tab.set_focus_mode(FocusMode::NONE);
        tab.set_minimum_size({0, 48});
        tab.set_horizontal(Align::FILL, 1);
        tab.set_cut(true);
        tab.set_mark(ButtonJuice::META_NO_JUICE);
        tab.pressed.connect(this, [this, mode] { _apply_mode(mode); });
        // Stored by mode, so _apply_mode() can find the tab of a mode directly.
        _tabs[mode] = &tab;
    }
    _subtitle = &add_part<Label>(_heading, "SubtitleLabel", "", "BodyS");
    _hint = &add_part<Label>(_heading, "HintLabel", "", "BodyS");
    for (Label* label : {_subtitle, _hint}) {
        label->set_wrap(true);
        label->set_text_align(HorizontalAlign::CENTER);
    }
}

void AccountScreen::_add_form()
{
    _email.edit.set_keyboard(KeyboardKind::EMAIL);
    for (TextField* secret : {&_password.edit, &_confirmation.edit})
        secret->set_masked(true);
    // Must be set before ready() refreshes the errors for the first time, since show_error() turns
    // it into the margin that keeps the text out from under the button.
    _password.reserved_width = REVEAL_WIDTH;
    _reveal_toggle = &add_part<Button>(_password.row, "RevealToggle", "Afficher", "FlatButton");
    // Floats over the right end of the row, 104 wide and as high as the row, instead of taking a
    // place beside the field.
    _reveal_toggle->set_floating(true);
    _reveal_toggle->place({1, 0, 1, 1}, {-REVEAL_WIDTH, 0, 0, 0});
    _reveal_toggle->set_toggle(true);
    // Tab must lead to the next field. If this button had the focus, typing a space would show the password.
    _reveal_toggle->set_focus_mode(FocusMode::NONE);
    _reveal_toggle->toggled.connect(this, &AccountScreen::_reveal);
    // Has no text yet, because _apply_mode() sets it to suit the mode.
    _submit_button = &add_part<Button>(_main, "SubmitButton", "", "CtaPrimary");
    _submit_button->pressed.connect(this, [this] { _submit(); });
    _back_button = &add_part<Button>(_main, "BackButton", "Plus tard", "FlatButton");
    _back_button->pressed.connect(this, [] { service<NavStack>().back(); });
}

void AccountScreen::_add_providers()
{
    auto& caption = add_part<Label>(_side, "ProvidersSeparator", "ou avec ton compte", "Section");
    caption.set_text_align(HorizontalAlign::CENTER);
    auto& grid = add_part<Grid>(_side, "Providers", 2);
    int count = 0;
    for (std::size_t i = 0; i < PROVIDERS.size(); i++) {
        const Provider& provider = PROVIDERS[i];
        // The entry in _provider_buttons stays null for a provider that isn't available here, so
        // loops over the buttons have to check for that.
        if (!provider.service()->is_available())
            continue;
        auto& button = add_part<Button>(grid, std::string(provider.label) + "Button", provider.label, "CtaSecondary");
        if (*provider.icon)
            button.set_icon(IconCatalog::get_icon(provider.icon));
        button.override_theme("icon_size", 22.f);
        button.override_theme("gap", 10.f);
        button.set_horizontal(Align::FILL, 1);
        button.pressed.connect(this, [this, i] { _sign_in_with(i); });
        _provider_buttons[i] = &button;
        count++;
    }
    // Two or four providers fill two columns, while one or three are stacked in a single column.
    grid.set_columns(count % 2 == 0 ? 2 : 1); // no button stands alone next to a gap
    caption.set_visible(count > 0);
    // Fills the side column if there is no provider to offer. The pointer stays null otherwise,
    // which _lay_out() checks.
    if (count == 0)
        _illustration = &_side.add<EmptyState>("", "", "profile");
}

void AccountScreen::_wire_fields()
{
    for (Field* field : {&_email, &_password, &_confirmation})
        field->edit.changed.connect(this, [this] { _refresh_errors(); });
    // The enter key leads from field to field and submits from the last one that the mode shows:
    // the password for a login, the confirmation for signing up.
    _email.edit.submitted.connect(this, [this] { _password.edit.grab_focus(); });
    _password.edit.submitted.connect(this, [this] {
        if (_mode == SIGNUP)
            _confirmation.edit.grab_focus();
        else
            _submit();
    });
    _confirmation.edit.submitted.connect(this, [this] { _submit(); });
    _email.edit.focus_changed.connect(this, [this](bool has_focus) {
        // An error waits until the player has left the field with something in it. Once set, the
        // flag stays, so later corrections are judged with each change.
        _email_touched |= !has_focus && !trimmed(_email.edit.text()).empty();
        _refresh_errors();
    });
    _password.edit.focus_changed.connect(this, [this](bool has_focus) {
        _password_touched |= !has_focus && !_password.edit.text().empty();
        _refresh_errors();
    });
}

void AccountScreen::ready()
{
    // The code takes the place of the usual hint. _sign_in_with() brings that hint back if the
    // sign-in fails.
    service<FacebookSignIn>().verification_ready.connect(this, [this](const auto& info) {
        set_optional_text(
            *_hint, tr("Sur la page Facebook qui vient de s'ouvrir, saisis ce code (déjà copié) : %s", info.user_code));
    });
    // A guest has progress to keep and starts with signing up. Anyone else starts with the login.
    _apply_mode(_is_signed_in_as_guest() ? SIGNUP : LOGIN);
    Responsive::bind(this, &AccountScreen::_lay_out);
}

void AccountScreen::_lay_out()
{
    ScreenFrame::apply(&_content, &_top_bar);
    // Reads the margins that the line above has just set, so the two must stay in this order.
    const float available = size().x - _content.margins().left - _content.margins().right;
    // Being wider than high isn't enough: the room between the margins must also hold two columns.
    const bool has_two_columns = size().x > size().y && available >= TWO_COLUMNS_MIN_WIDTH;
    _card.set_direction(has_two_columns ? Box::ROW : Box::COLUMN);
    _card.move_child(_side, has_two_columns ? 0 : 1);
    _subtitle->set_visible(!has_two_columns);
    // The heading goes to the top of its column, while the back button below is moved without an
    // index. Both are the same nodes in either layout, so their state and connections remain.
    _heading.move_to(has_two_columns ? _side : _main, 0);
    for (Button* tab : _tabs)
        tab->override_theme("text_size", Responsive::is_narrow() ? 16.f : 18.f);
    _back_button->move_to(has_two_columns ? _side : _main); // so that phones in landscape needn't scroll
    if (_illustration)
        _illustration->set_visible(has_two_columns);
    // The room left over beside and below the card, or 0 if the screen is smaller than the card's
    // measures.
    const float beside = std::max(0.f, available - (has_two_columns ? CARD_MAX_WIDTH_LANDSCAPE : CARD_MAX_WIDTH));
    const float below = std::max(0.f, size().y - (has_two_columns ? 360 : 640));
    // Centers the card across, but puts a third of the spare height above it: in one column, a
    // height of 940 leaves 300 and gives a margin of 100.
    _frame.set_margins({beside / 2, below / 3, beside / 2, 0});
}

// ---------------------------------------------------------------------------------------------------------------------
// Updating the screen

/// The selected tab is gold. The others have no background.
static void _style_tab(Button& tab, bool is_chosen)
{
    const Color text = is_chosen ? ink::DARK : ink::WHITE.with_alpha(0.8f);
    const StyleBox ground = StyleBox::flat(is_chosen ? Color::hex("#FFD21F") : Color(0, 0, 0, 0), 12);
    // The chosen tab doesn't react to the pointer, since pressing it would change nothing.
    const StyleBox hovered = is_chosen ? ground : StyleBox::flat(ink::WHITE.with_alpha(0.08f), 12);
    tab.override_theme("normal", ground);
    tab.override_theme("pressed", ground);
    tab.override_theme("disabled", ground);
    tab.override_theme("hover", hovered);
    for (const char* name : {"text", "text_hover", "text_pressed"})
        tab.override_theme(name, text);
    tab.override_theme("text_disabled", text.with_alpha(0.5f));
}

void AccountScreen::_apply_mode(Mode mode)
{
    _mode = mode;
    const bool is_signup = mode == SIGNUP;
    for (const Mode each : {LOGIN, SIGNUP}) {
        // Sets both tabs, because this method also runs from ready(), when no tab has been
        // pressed.
        _tabs[each]->set_on(each == mode);
        _style_tab(*_tabs[each], each == mode);
    }
    _confirmation.column.set_visible(is_signup);
    _submit_button->set_text(is_signup ? "Créer un compte" : "Se connecter");
    _subtitle->set_text(
        is_signup ? "Sauvegarde ta progression et joue avec tes amis." : "Retrouve ta progression et tes amis.");
    _password.edit.set_placeholder(is_signup ? "8 caractères minimum" : "Ton mot de passe");
    _refresh_hint();
    // An error from the last attempt belongs to the other mode, so it goes. What has been typed
    // stays.
    set_optional_text(_error, "");
    // Judges the typed text again, since the minimum length and the confirmation apply to signing
    // up alone.
    _refresh_errors();
}

void AccountScreen::_refresh_hint()
{
    set_optional_text(
        *_hint, _mode == SIGNUP && _is_signed_in_as_guest() ? "Ta progression d'invité sera liée à ce compte." : "");
}

void AccountScreen::_refresh_errors()
{
    const bool is_signup = _mode == SIGNUP;
    const std::string& password = _password.edit.text();
    // Kept in a variable because it also decides about the help text, which makes way for an
    // error.
    const std::string password_fault = _password_touched ? password_error(password, is_signup) : "";
    _email.show_error(_email_touched ? email_error(_email.edit.text()) : "");
    _password.show_error(password_fault);
    _help.set_visible(is_signup && password_fault.empty());
    // Needs no flag for having been touched, because confirm_error() lets an empty confirmation
    // pass.
    _confirmation.show_error(is_signup ? confirm_error(password, _confirmation.edit.text()) : "");
}

void AccountScreen::_reveal(bool is_shown)
{
    // Both fields follow the one button, so the player can compare them.
    _password.edit.set_masked(!is_shown);
    _confirmation.edit.set_masked(!is_shown);
    _reveal_toggle->set_text(is_shown ? "Masquer" : "Afficher");
}

void AccountScreen::_set_busy(bool is_busy)
{
    _busy = is_busy;
    _submit_button->set_disabled(is_busy);
    for (Button* button : _tabs)
        button->set_disabled(is_busy);
    // The array has gaps where a provider isn't available.
    for (Button* button : _provider_buttons)
        if (button)
            button->set_disabled(is_busy);
    for (Field* field : {&_email, &_password, &_confirmation})
        field->edit.set_editable(!is_busy);
}

// ---------------------------------------------------------------------------------------------------------------------
// Signing in

/// On success, all buttons stay disabled until the screen is gone.
void AccountScreen::_finish(const Outcome& outcome)
{
    if (outcome.ok) {
        // Not awaited, and neither is welcome(): the screen closes at once while both go on. The
        // question for a name belongs to AccountDesk, so it outlasts this screen.
        _network().ensure_online_ready_async(); // for the screen that comes next, whichever it is
        service<AccountDesk>().welcome();
        return service<NavStack>().back();
    }
    // An outcome without a message of its own gets a general one.
    set_optional_text(_error, outcome.error.empty() ? "Une erreur est survenue. Réessaie plus tard." : outcome.error);
    // Unlocks the form with its contents intact, so the player can try again.
    _set_busy(false);
    _scroll.reveal(_error, 16);
}

Task<> AccountScreen::_submit()
{
    // The enter key in a field also gets here, so disabling the button alone wouldn't stop a
    // second attempt.
    if (_busy)
        co_return;
    set_optional_text(_error, "");
    // Counts all input as touched, so that fields left empty show their errors too.
    _email_touched = _password_touched = true;
    _refresh_errors();
    const bool is_signup = _mode == SIGNUP;
    // The e-mail is trimmed, the password is not: its spaces are part of it. Both are copied
    // before the wait, as is the mode.
    const std::string email = trimmed(_email.edit.text()), password = _password.edit.text();
    // The checks run from top to bottom, and the focus goes to the first field at fault. Nothing
    // has been locked or sent by then.
    if (!email_error(email).empty())
        co_return _email.edit.grab_focus();
    if (!password_error(password, is_signup).empty())
        co_return _password.edit.grab_focus();
    // Compares directly instead of calling confirm_error(), which would accept an empty
    // confirmation.
    if (is_signup && password != _confirmation.edit.text()) {
        _confirmation.edit.grab_focus(); // first, because the field that loses the focus refreshes all errors
        co_return _confirmation.show_error(tr("Les deux mots de passe ne correspondent pas."));
    }
    _set_busy(true);
    _submit_button->set_text(is_signup ? "Création…" : "Connexion…");
    const Outcome outcome = is_signup ? co_await _network().signup_email_async(email, password)
                                      : co_await _network().login_email_async(email, password);
    // After a success the button keeps its progress text until the screen is gone.
    if (!outcome.ok)
        _submit_button->set_text(is_signup ? "Créer un compte" : "Se connecter");
    _finish(outcome);
}

Task<> AccountScreen::_sign_in_with(std::size_t provider)
{
    if (_busy)
        co_return;
    const Provider& chosen = PROVIDERS[provider];
    set_optional_text(_error, "");
    _set_busy(true);
    _provider_buttons[provider]->set_text("Connexion…");
    // Signing in takes two steps: the provider supplies a proof, then the game's server accepts or
    // refuses it.
    const SignInResult proof = co_await chosen.service()->sign_in_async();
    // Starts out as a failure with the provider's message or the usual one. It is replaced only if
    // there is a proof to send on.
    Outcome outcome{false, proof.error.empty() ? chosen.usual_error : proof.error};
    if (proof.ok)
        outcome = co_await chosen.authenticate(proof);
    if (!outcome.ok) {
        _provider_buttons[provider]->set_text(chosen.label);
        // Removes a Facebook code that may still be showing, as it belongs to the attempt that has
        // ended.
        _refresh_hint();
    }
    if (proof.superseded) // the newer sign-in shows its own result
        _set_busy(false);
    else
        _finish(outcome);
}
