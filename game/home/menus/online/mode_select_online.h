#pragma once
#include "engine/base/flow.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/switch.h"
#include "engine/ui/widgets/text_field.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/menus/home/menu_parallax_background.h"
#include "game/home/menus/online/online_rules_info.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"

/// The screen for playing online: a quick match, a ranked match, or a private room that the player creates or joins.
class ModeSelectOnline : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/mode_select/mode_select_online";
    static constexpr std::array PARTY_SIZES{2, 3, 4};

    ModeSelectOnline();

    // Set these before opening the screen, to make it act at once. All but the event's id are only used once.
    static std::string pending_event_id; ///< quick matches count for this event
    static int pending_auto_search_size; ///< searches for a quick match of this many players; 0: no search
    static std::string pending_join_code; ///< joins the private room with this code
    static bool pending_open_stakes; ///< offers the tables with a stake

private:
    void ready() override;
    void leave() override;
    void resize() override { _lay_out(); }
    void _lay_out();
    Button& _add_button(Node& parent, const char* name, const char* text, const char* icon, const char* variation);
    void _add_variants(Node& parent);
    void _set_event(const std::string& event_id);
    void _apply_pending();

    // A flow is a series of requests to the server. It can be stopped at any time.
    using Flow = Generation::Run;
    /// Returns false if the server has disabled the feature, and tells the player why.
    bool _is_allowed(std::string_view feature);
    void _offer_energy();
    Task<bool> _get_online(Flow flow, std::string event_id = "");
    Task<bool> _ensure_name(Flow flow);
    void _show_status(const std::string& text);
    Task<> _scroll_to_progress();
    /// Moves the progress below the control that the player has used.
    void _move_progress_below(Control& part);
    /// Ends the current flow and shows the message, which is "" if nothing has failed.
    void _end_flow(const std::string& message);
    /// Ends the flow without a message, and leaves the match or the search to which it has led.
    void _stop();
    void _set_busy(bool is_busy);
    Task<> _enter_lobby();

    Task<> _quick_match(std::string table = "");
    Task<> _choose_table();
    Task<> _ranked();
    Task<> _create_room();
    Task<> _join_room();
    Task<> _show_join_row();
    Task<> _sign_in_or_out();
    void _refresh_features();
    void _refresh_invitations();
    void _refresh_identity();

    MenuParallaxBackground& _background = add_part<MenuParallaxBackground>(*this, "Background");
    Margin& _content = add_part<Margin>(*this, "Content");
    ScrollView& _scroll = _content.add<ScrollView>();
    Box& _layout = add_part<Box>(_scroll.add<Narrow>(880.f), "Layout", Box::COLUMN, 16.f);
    Column& _left = _layout.add<Column>(16);
    Column& _right = _layout.add<Column>(16);
    PanelBox& _play_card = add_part<PanelBox>(_left, "PlayNowCard", "Surface1");
    PanelBox& _friends_card = add_part<PanelBox>(_right, "FriendsCard", "Surface1");
    std::vector<Button*> _buttons;
    SegmentedTabs* _sizes = nullptr;
    Button* _quick = nullptr;
    Button* _stakes = nullptr;
    Button* _ranked_button = nullptr;
    Button* _create = nullptr;
    Button* _invite = nullptr;
    Button* _join = nullptr;
    Button* _account = nullptr;
    Column* _progress = nullptr;
    Label* _status = nullptr;
    Button* _cancel = nullptr;
    Button* _energy = nullptr;
    Row* _code_row = nullptr;
    TextField* _code = nullptr;
    TopBar& _top_bar = add_part<TopBar>(*this, "TopBar", "En ligne");
    Label& _identity = add_part<Label>(_top_bar.actions(), "IdentityLabel", "", "BodyS");

    int _party_size = 4;
    std::vector<std::pair<std::string_view, Switch*>> _variants;
    std::string_view _variant; ///< of the next private room
    std::string _event_id;
    Generation _flows;
    bool _is_searching = false;
    bool _is_leaving_for_match = false;
};
