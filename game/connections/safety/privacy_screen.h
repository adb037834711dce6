#pragma once
#include "engine/base/json.h"
#include "game/interface/navigation/list_page.h"

class Label;
class ListRow;

/// The privacy settings: who may send friend requests, invite, watch or find the player. The back end stores and
/// enforces them.
class PrivacyScreen : public ListPage {
public:
    static constexpr std::string_view SCENE = "scenes/ui/social/privacy_screen";

    PrivacyScreen();

private:
    void ready() override;
    Task<> _load();
    void _render();
    Task<> _save(std::string field, Json value);
    void _show_status(const std::string& text);

    struct Choice {
        std::string field, value;
        ListRow* row;
    };
    std::vector<Choice> _choices;
    ListRow* _searchable = nullptr;
    ListRow* _blocked = nullptr;
    Label& _status;
    Json _settings = Json::object(); ///< as the back end has stored them
    bool _is_loaded = false;
    bool _is_saving = false;
};
