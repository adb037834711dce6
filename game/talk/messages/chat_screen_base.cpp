#include "game/talk/messages/chat_screen_base.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/keyboard_avoider.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/talk/messages/direct_message_manager.h"
#include "game/talk/messages/thread_skeleton.h"

static Control& _add_stage(Margin& content)
{
    auto& stage = content.add<Column>(8).add<Control>();
    stage.set_vertical(Align::FILL, 1);
    return stage;
}

static PanelBox& _add_banner(Control& stage)
{
    auto& banner = stage.add<PanelBox>("ChatBanner");
    banner.place(anchors::TOP, {0, 8, 0, 8});
    banner.set_grow(Grow::BOTH, Grow::END);
    banner.set_pointer_mode(PointerMode::IGNORE);
    banner.hide();
    return banner;
}

ChatScreenBase::ChatScreenBase()
    : _content(add_part<Margin>(*this, "Content")),
      _stage(_add_stage(_content)),
      _thread(_stage.add<MessageThread>()),
      _skeleton(_stage.add<ThreadSkeleton>()),
      _empty(_stage.add<EmptyState>()),
      _banner(_add_banner(_stage)),
      _banner_dot(_banner.add<Row>(8).add<GlyphBox>("dot", 12.f)),
      _banner_label(_banner_dot.parent()->add<Label>("", "BodyS")),
      _composer(add_part<Composer>(*_stage.parent(), "Composer")),
      _bar(add_part<TopBar>(*this, "TopBar"))
{
    place(anchors::FULL);
    auto& ground = add<Panel>("Surface0");
    ground.place(anchors::FULL);
    ground.set_draw_order(-1);
    for (Control* full : std::initializer_list<Control*>{&_content, &_thread, &_skeleton, &_empty})
        full->place(anchors::FULL);
    _banner_dot.set_vertical(Align::CENTER);
    _banner_timer.timeout.connect(this, [this] { _banner.hide(); });

    _thread.beginning_near.connect(this, &ChatScreenBase::_fetch_older_page_async);
    _thread.caught_up.connect(this, &ChatScreenBase::_mark_read);
    _thread.tapped.connect(this, &ChatScreenBase::_on_bubble_tapped);
    _thread.long_pressed.connect(this, &ChatScreenBase::_offer_actions);
    _empty.action_pressed.connect(this, &ChatScreenBase::_press_empty_state);
    _composer.written.connect(this, &ChatScreenBase::_write);
    _composer.set_most_characters(DirectMessageManager::MAX_MESSAGE_LENGTH);
    _composer.set_enabled(false);
    _refresh();
    ButtonJuice::attach(*this);
}

void ChatScreenBase::ready()
{
    _thread.set_names_authors(colors_authors());
    ScreenFrame::cover(_thread.view(), _bar);
    Responsive::bind(this, &ChatScreenBase::_lay_out);
    _bar.height_changed.connect(this, &ChatScreenBase::_lay_out);
    _composer.minimum_size_changed.connect(this, &ChatScreenBase::_lay_out);
    if (auto* keyboard = find_service<KeyboardAvoider>())
        keyboard->lift_changed.connect(this, &ChatScreenBase::_lay_out);
}

/// The keyboard moves the whole content up, so that it ends above the keyboard. The upper margin has to grow by as
/// much. On a phone in landscape, the bar is hidden to leave room for the messages.
void ChatScreenBase::_lay_out()
{
    constexpr float MARGIN = ScreenFrame::SCREEN_MARGIN, WIDEST = 1248; // for very wide desktops
    constexpr int MAX_INPUT_LINES = 5, LINES_ON_LOW_SCREENS = 2;
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    _composer.set_most_lines(is_low ? LINES_ON_LOW_SCREENS : MAX_INPUT_LINES);
    const auto* keyboard = find_service<KeyboardAvoider>();
    const float lift = keyboard ? keyboard->current_lift() : 0;
    const float room = size().y - lift - _bar.height() - _composer.minimum_size().y - MARGIN;
    _bar.set_visible(lift == 0 || room >= MIN_THREAD_HEIGHT);
    const float side = std::max((size().x - WIDEST) / 2, MARGIN);
    _content.set_margins({side, lift + (_bar.is_visible() ? _bar.height() : 0), side, MARGIN});
}

// Empty state and banner ----------------------------------------------------------------------------------------------

void ChatScreenBase::_refresh()
{
    _skeleton.set_visible(_thread.messages().empty() && _history == UNKNOWN);
    _refresh_history_header();
    _update_empty_state();
}

void ChatScreenBase::_refresh_history_header()
{
    const bool is_at_start = _history == KNOWN && _cursor.empty();
    const std::string header = _is_loading_older ? "Chargement…" : is_at_start ? history_start_text() : "";
    _thread.set_history_header(_thread.messages().empty() ? "" : header);
}

void ChatScreenBase::_update_empty_state()
{
    const bool can_load = !_channel_id.empty();
    const bool is_closed = _composer.is_locked() && !(_history == MISSING && can_load);
    _empty.set_visible(_thread.messages().empty() && _history != UNKNOWN && (can_load || is_closed));
    _composer.set_visible(!is_closed || !_empty.is_visible()); // the reason isn't shown twice
    if (!_empty.is_visible())
        return;
    if (is_closed)
        return _empty.say({"chat", _composer.status(), ""});
    if (_history == MISSING)
        return _empty.say({"chat", "Les messages n'arrivent pas", "Vérifie ta connexion, puis réessaie.", "Réessayer"});
    const EmptyCopy copy = empty_state_copy();
    _empty.say({copy.glyph, copy.title, copy.message, _composer.is_enabled() ? greeting_action_text() : ""});
}

void ChatScreenBase::_press_empty_state()
{
    if (_history == MISSING)
        _load_initial_async();
    else if (_composer.is_enabled())
        _write(tr(empty_state_copy().greeting));
}

void ChatScreenBase::_show_banner(std::string text, bool is_transient)
{
    constexpr double TRANSIENT_SECONDS = 1.6;
    _banner_label.set_text(std::move(text));
    _banner_dot.set_tint_token(is_transient ? "accent_success" : "accent_warning");
    _banner_timer.stop();
    if (is_transient)
        _banner_timer.start(TRANSIENT_SECONDS, false, Pace::REAL);
    if (_banner.is_visible())
        return;
    _banner.show();
    MotionPresets::play_enter(_banner, MotionPresets::SLIDE_DOWN, {.distance = 12.f, .rest_alpha = 1.f});
}

// The bar -------------------------------------------------------------------------------------------------------------

Avatar& ChatScreenBase::install_header_identity(std::function<void()> action)
{
    auto& place = add_part<Button>(_bar.lead(), "IdentityButton", "", "AvatarButton");
    place.set_minimum_size(Vec2(48));
    place.set_tooltip("Voir le profil");
    place.set_focus_mode(FocusMode::NONE);
    place.pressed.connect(this, action);
    // The name next to it does the same.
    auto& title = *_bar.find<Label>("TitleLabel");
    title.set_variation("TitleS");
    title.set_translated(false);
    auto& over = title.parent()->add<Button>("", "AvatarButton");
    over.set_floating(true);
    over.place(anchors::FULL);
    over.set_focus_mode(FocusMode::NONE);
    over.pressed.connect(this, std::move(action));
    return place.add<Avatar>(Avatar::S40);
}

void ChatScreenBase::tint_subtitle(Color color)
{
    _bar.find<Label>("SubtitleLabel")->override_theme("text", color);
}
