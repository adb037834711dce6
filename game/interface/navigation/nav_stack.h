#pragma once
#include "engine/scene/node.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include <any>

class Control;
class ExitConfirmModal;
class Layer;
class ModalBase;

/// Opens screens, remembers the way back, and decides what "back" does in each situation.
///
/// A screen is identified by its path. `scenes::add` sets the name that back buttons show for it and whether it is
/// prepared in advance. A panel that "back" should close joins SHEET_GROUP and implements Closable, else it is only
/// hidden. A screen that asks before it is left implements ConfirmsLeaving and joins CONFIRM_GROUP for as long as it
/// has to ask. The victory screen joins VICTORY_GROUP. Every visible ModalBase counts as a popup.
///
/// What a screen should show is set just before in fields of its class, which `scenes::add` lists:
///
///     ProfileScreen::pending_user_id = id;
///     service<NavStack>().push(ProfileScreen::SCENE);
///
/// The screen reads them in `ready`. The values belong to this visit: going back to the screen sets them again, and a
/// screen that fails to open leaves none behind. For something that should happen only once, such as joining, the
/// screen clears the field.
class NavStack : public Node {
public:
    static constexpr std::string_view MAIN_MENU_SCENE = "scenes/ui/main_menu";
    static constexpr std::string_view MATCH_SCENE = "scenes/main";
    static constexpr std::string_view LOADING_SCENE = "scenes/ui/loading_screen";
    static constexpr std::string_view SHEET_GROUP = Sheet::GROUP;
    static constexpr std::string_view CONFIRM_GROUP = "nav_confirm";
    static constexpr std::string_view VICTORY_GROUP = "nav_victory";
    static constexpr int LAYER = 128;
    static constexpr int MAX_CONSECUTIVE = 2; ///< entries of the same screen in a row
    static constexpr double PREFETCH_DELAY_SEC = 1.5;

    // Changing screens. These calls are ignored while a screen is loading.
    /// Opens another screen. Going back leads to the current one.
    void push(const std::string& scene_path);
    /// Opens another screen in place of the current one, to which there is no way back.
    void replace(const std::string& scene_path);
    /// Returns to the previous screen. If there is none, opens the home screen, or asks there whether to quit.
    void back();
    /// Opens a screen with a new history: going back leads to the last one in `beneath`, and finally to the first.
    void reset(const std::string& scene_path, const std::vector<std::string>& beneath = {});

    int depth() const { return int(_stack.size()); }
    std::string peek() const { return _stack.empty() ? "" : _stack.back().path; }
    std::vector<std::string> paths() const;
    /// The French name of the screen that "back" leads to, or "" if there is none.
    std::string destination_label() const;
    std::string current_scene_path() const;
    bool is_loading() const { return _is_loading; }
    /// The tab that the line of the bottom bar marked last, on any screen; -1 before the first.
    int last_tab = -1;

    // Back
    enum class Back {
        CLOSE_POPUP,
        HOLD_POPUP,
        CLOSE_SHEET,
        HIDE_KEYBOARD,
        CONFIRM_QUIT_MATCH,
        LEAVE_VICTORY,
        CONFIRM_LEAVE,
        POP,
        HOME_TAB,
        CONFIRM_EXIT_APP,
        BUSY,
    };
    struct BackState {
        bool busy = false;
        bool popup = false;
        bool popup_holds = false;
        bool sheet = false;
        bool keyboard = false;
        bool match = false;
        bool victory = false;
        bool confirm = false;
        int depth = 0;
        bool home = false;
    };
    /// Call this when the player wants to go back, by the device's button or by one on the screen.
    void back_requested();
    BackState read_state() const;
    static Back resolve(const BackState& state);

    ModalBase* topmost_popup() const;
    Control* topmost_sheet() const;
    /// Returns the current screen if it asks before it is left, else null.
    Node* confirming_screen() const;
    bool victory_is_shown() const;
    void open_exit_confirm();

    /// Emitted when the player presses "back" during a match, or on the victory screen.
    Signal<> quit_match_requested;
    Signal<> leave_victory_requested;

    // For tools and tests
    /// Screen changes only set `simulated_scene`. The values for the screen stay in its fields.
    bool simulated = false;
    std::string simulated_scene;
    /// True: no further screens are prepared in the background.
    void hold_prefetch(bool held) { _is_prefetching = held; }
    void reset_for_tests();

private:
    /// A screen, with the values of the fields that tell it what to show.
    struct Visit {
        std::string path;
        std::vector<std::any> values = {};
    };
    using History = std::vector<Visit>;

    void ready() override;
    static Visit _take_visit(std::string_view scene_path);
    static void _set_fields(const Visit& visit);
    /// Opens a screen; `history` is the way back from there.
    void _go(Visit visit, History history);
    Task<> _start_match(History former_history);
    Task<> _change(Visit visit, History former_history);
    bool _show(const Visit& visit);
    Task<> _report_time(std::string to);
    Task<> _prefetch();
    void _prefetch_if_home();
    void _perform(Back action);
    void _close_sheet();

    History _stack;
    Visit _shown; ///< the screen that was opened last
    bool _is_loading = false;
    bool _is_prefetching = false;
    Layer* _layer = nullptr;
    Weak<ExitConfirmModal> _exit_confirm;
};
