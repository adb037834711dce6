#pragma once
#include "game/prizes/tournaments/tournament_page.h"
#include "game/prizes/tournaments/tournament_records.h"

class DropDown;
class ImagePicker;
class Picture;
class TextArea;
class TextField;

/// A form on the organisers' page. It keeps its content until the back end has accepted it.
class OrganizerForm : public Column {
public:
    Signal<> sent;
    /// The button that sends the form.
    Button& send_button() const { return *_button; }

protected:
    explicit OrganizerForm(std::string name, std::string explanation = "");
    TextField& add_field(std::string name, std::string placeholder, int most_characters);
    /// Adds the error message and the send button below the fields.
    void add_send_button(std::string error_name, std::string button_name, std::string text);
    void show_error(std::string fault);

    /// Returns a text for the player on why the form can't be sent, or "".
    virtual std::string fault() const { return ""; }
    virtual Task<CallResult> send() = 0;

private:
    Task<> _send();

    Label* _error = nullptr;
    Button* _button = nullptr;
};

/// An application to become a partner of the game.
class PartnerApplicationForm final : public OrganizerForm {
public:
    PartnerApplicationForm();
    /// `followers` is -1 if the text isn't a number: "1 200" is one, "1,2k" isn't.
    static PartnerForm values(std::string_view link, std::string_view followers, std::string_view city,
        std::string_view country, std::string_view message);

private:
    PartnerForm _values() const;
    std::string fault() const override;
    Task<CallResult> send() override;

    TextField& _link = add_field("PartnerLink", "Lien de ta chaîne ou de ta page (https://…)", 200);
    TextField& _followers = add_field("PartnerFollowers", "Nombre d'abonnés", 10);
    TextField& _city = add_field("PartnerCity", "Ville", 40);
    TextField& _country = add_field("PartnerCountry", "Pays", 40);
    TextArea& _message;
};

/// The account to which cash prizes are paid.
class PaymentDetailsForm final : public OrganizerForm {
public:
    explicit PaymentDetailsForm(const CashPayouts& payouts);

private:
    Task<CallResult> send() override;

    TextField& _holder = add_field("CashName", "Nom du compte Flooz ou T-Money", 60);
    TextField& _phone = add_field("CashPhone", "Numéro (8 chiffres)", 20);
    DropDown& _operator;
};

/// Proposes a sponsor for a tournament, with a banner.
class SponsorProposalForm final : public OrganizerForm {
public:
    explicit SponsorProposalForm(std::string event_id);
    /// `file` is the content of any picture file.
    Task<> set_sponsor_banner(std::string file);

private:
    std::string fault() const override;
    Task<CallResult> send() override;

    const std::string _event_id;
    std::string _webp; ///< "" until a banner is chosen
    TextField& _name = add_field("SponsorName", "Nom du sponsor (boutique, maquis…)", 40);
    TextField& _link = add_field("SponsorLink", "Lien (facultatif, https://…)", 200);
    Button& _pick =
        tournament_page::add_button(*this, "SponsorPick", "Choisir la bannière (image large)", "CtaSecondary");
    Picture& _preview;
    ImagePicker& _picker;
};
