#pragma once
#include "engine/base/json.h"
#include "game/interface/navigation/list_page.h"

class Label;
class ListRow;

/// What others may do: ask for friendship, invite, watch, find the player. The back end keeps it and holds to it.
class PrivacyScreen : public ListPage {
public:
    static constexpr std::string_view SCENE = "scenes/ui/social/privacy_screen";

    PrivacyScreen();

private:
    void ready() override;
    Task<> _begin();
    void _render();
    Task<> _save(std::string field, Json value);
    void _tell(const std::string& text);

    struct Choice {
        std::string field, value;
        ListRow* row;
    };
    std::vector<Choice> _choices;
    ListRow* _searchable = nullptr;
    ListRow* _blocked = nullptr;
    Label& _status;
    Json _settings = Json::object(); ///< as the back end holds them
    bool _is_loaded = false;
    bool _is_saving = false;
};
