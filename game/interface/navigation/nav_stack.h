#pragma once
#include "engine/scene/node.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include <any>

class Control;
class ExitConfirmModal;
class Layer;
class ModalBase;

/// Moves the player between screens, and knows what "back" means for whatever is on screen.
///
/// A screen is named by its path; `scenes::add` says what the way back calls it and whether it is prepared beforehand.
/// A panel that back shall close joins SHEET_GROUP and is Closable (else it is hidden). A screen that must confirm
/// before it is left joins CONFIRM_GROUP just as long, and ConfirmsLeaving. The victory screen joins VICTORY_GROUP.
/// Every shown ModalBase is a popup.
///
/// What a screen shall show is set just before in fields of its class, which `scenes::add` lists:
///
///     ProfileScreen::pending_user_id = id;
///     service<NavStack>().push(ProfileScreen::SCENE);
///
/// The screen reads them in `ready`. They belong to that visit: back leads to the same profile, and a screen that does
/// not open leaves nothing behind. What shall happen only once, such as joining, the screen takes out of its field.
class NavStack : public Node {
public:
    static constexpr std::string_view MAIN_MENU_SCENE = "scenes/ui/main_menu";
    static constexpr std::string_view MATCH_SCENE = "scenes/main";
    static constexpr std::string_view LOADING_SCENE = "scenes/ui/loading_screen";
    static constexpr std::string_view SHEET_GROUP = Sheet::GROUP;
    static constexpr std::string_view CONFIRM_GROUP = "nav_confirm";
    static constexpr std::string_view VICTORY_GROUP = "nav_victory";
    static constexpr int LAYER = 128;
    static constexpr int MAX_CONSECUTIVE = 2;
    static constexpr double PREFETCH_DELAY_SEC = 1.5;

    // Screens; nothing happens while one is loading
    /// Remembers the current screen and goes to another.
    void push(const std::string& scene_path);
    /// Goes to another screen without remembering this one.
    void replace(const std::string& scene_path);
    /// Returns to the screen remembered last; goes home, or asks whether to quit, when there is none.
    void back();
    /// Forgets the way here and goes to a screen, below which stand those of `beneath`, the bottom one first.
    void reset(const std::string& scene_path, const std::vector<std::string>& beneath = {});

    int depth() const { return int(_stack.size()); }
    std::string peek() const { return _stack.empty() ? "" : _stack.back().path; }
    std::vector<std::string> paths() const;
    /// The French name of the screen that back leads to, or "".
    std::string destination_label() const;
    std::string current_scene_path() const;
    bool is_loading() const { return _is_loading; }
    /// Where the line of the main screens' bar stood last, on whatever screen; -1 before the first.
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
    /// The player wants back: by the device's button or by one on the screen.
    void back_requested();
    BackState read_state() const;
    static Back resolve(const BackState& state);

    ModalBase* topmost_popup() const;
    Control* topmost_sheet() const;
    /// The current screen, if leaving it must be confirmed.
    Node* confirming_screen() const;
    bool victory_is_shown() const;
    void open_exit_confirm();

    /// Back was pressed during a match, or on the victory screen.
    Signal<> quit_match_requested;
    Signal<> leave_victory_requested;

    // For tools and tests
    /// Screen changes only record where they would lead; what was asked stays in the fields.
    bool simulated = false;
    std::string simulated_scene;
    /// Holds the loading in the background off.
    void hold_prefetch(bool held) { _is_prefetching = held; }
    void reset_for_tests();

private:
    /// A screen, and what it was asked to show.
    struct Visit {
        std::string path;
        std::vector<std::any> asked = {};
    };
    using Way = std::vector<Visit>;

    void ready() override;
    static Visit _asked_visit(std::string_view scene_path);
    static void _put(const Visit& visit);
    /// Goes to a screen; `way` is the way back from there.
    void _go(Visit visit, Way way);
    Task<> _start_match(Way former_way);
    Task<> _change(Visit visit, Way former_way);
    bool _show(const Visit& visit);
    Task<> _report_time(std::string to);
    Task<> _prefetch();
    void _prefetch_if_home();
    void _perform(Back action);
    void _close_sheet();

    Way _stack;
    Visit _shown; ///< the screen that was opened last
    bool _is_loading = false;
    bool _is_prefetching = false;
    Layer* _layer = nullptr;
    Weak<ExitConfirmModal> _exit_confirm;
};
