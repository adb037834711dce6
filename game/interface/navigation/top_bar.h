#pragma once
#include "engine/ui/containers.h"
#include "game/interface/display/screen_frame.h"

class Button;
class Label;
class Panel;

/// A row that takes no space while it is empty, not even a gap.
class Slot : public Row {
public:
    Slot() { hide(); }

protected:
    void children_change() override;
};

/// The bar at the top of a full screen: a back button, a title, and space for actions, sound switches and the wallet.
///
/// The bar sets its own height, which `ScreenFrame` keeps free above the content. In portrait, the wallet has a row of
/// its own. Add the bar after the content, so that the content scrolls beneath it.
class TopBar : public Control, public Bar {
public:
    static constexpr float HEIGHT_PORTRAIT = 72, HEIGHT_LANDSCAPE = 64;
    static constexpr std::string_view WALLET_SCENE = "ui/economy/wallet";
    /// SURFACE: a background as soon as content has scrolled beneath the bar. SCRIM: a soft shade, for screens without
    /// a back button.
    enum Background { SURFACE, SCRIM, NONE };

    explicit TopBar(std::string title = "Titre", std::string subtitle = "");
    void set_title(std::string title);
    void set_subtitle(std::string subtitle);
    void set_background(Background background);
    void set_show_back(bool show_back);
    /// Replaces the name of the screen that the back button leads to. Neither is shown where it would cut the title.
    void set_back_label(std::string label);
    /// False: the back button only emits `back_pressed`, and the screen decides what happens.
    void set_auto_back(bool auto_back);
    void set_show_audio(bool show_audio);
    /// Only has an effect if the wallet's module has registered its scene.
    void set_show_wallet(bool show_wallet);
    Control* wallet() const { return _wallet.get(); }

    /// Excludes the part above the safe area.
    float height() const override;
    void cover_content(float share) override;
    void add_action(std::unique_ptr<Control> action);
    Row& actions() const { return _actions; }
    /// Between the back button and the title.
    Row& lead() const { return _lead; }
    Row& audio_controls() const { return _audio; }

    /// Emitted after the back button has taken effect.
    Signal<> back_pressed;

protected:
    void enter() override;
    void resize() override { _lay_out(); }
    void theme_change() override { _fit_back_label(); }
    void language_change() override { _fit_back_label(); }

private:
    void _lay_out();
    void _place_wallet();
    void _refresh_back_label();
    void _fit_back_label();
    void _go_back();
    float _wallet_row_height() const;

    Panel& _surface;
    Panel& _scrim;
    Margin& _margin;
    Row& _row;
    Button& _back;
    Row& _lead;
    Control& _indent; ///< aligns a title without a back button with the content
    Label& _title;
    Label& _subtitle;
    Row& _audio;
    Row& _actions;
    Row& _wallet_row;
    Weak<Control> _wallet;
    std::string _back_label;
    std::string _destination; ///< the label of the back button
    float _announced_height = HEIGHT_PORTRAIT;
    bool _auto_back = true;
    bool _shows_wallet = false;
};
