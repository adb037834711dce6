/*
 * Provides the fixture for tests of tournament pages: it starts the services on a tree, answers
 * calls from prepared replies and lets a test press buttons by name and read the visible text.
 * Scenes send their calls to `back_end`, which records them for `sent`, while messages to the
 * player are collected in `notices`. Replies must be set before the step in which they are needed.
 */
#pragma once
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/open.h"
#include "tests/interface/widgets/stage.h"
#include "tools/gallery/prizes/tournaments/prepared_back_end.h"

/// A page about tournaments, with a back end whose replies are set by the test.
struct TournamentPage : Stage, Notices {
    // `back_end` and `nav` are member initialisers, so they already exist when this body runs. The
    // transport and the notices are provided before the managers start.
    TournamentPage()
    {
        turn_to({390, 844});
        tree.provide_service<BackendTransport>(back_end);
        tree.provide_service<Notices>(*this);
        nav.simulated = true;
        tree.start_service<EconomyManager>();
        events = &tree.start_service<EventManager>();
        open_tournaments(tree);
        service<CommunityTournaments>().device_id_provider = [] { return "phone"; };
        back_end.replies["rpc_events_list"] = {{"ok", true}, {"events", Json::array()}};
    }
    void notify_local(const std::string& title, const std::string& body, const std::string&) override
    {
        notices += title + ": " + body + "\n";
    }

    template <class T> T& go(std::string_view scene)
    {
        tree.change_scene(scene);
        step(5);
        // The cast to a reference throws if the scene is of another type, so a wrong page ends the
        // test here.
        return dynamic_cast<T&>(*tree.current_scene());
    }
    template <class T = Control> T* part(std::string_view name) const { return tree.current_scene()->find<T>(name); }
    Button& button(std::string_view name) const
    {
        auto* found = part<Button>(name);
        if (!found)
            throw std::runtime_error("there is no button " + std::string(name));
        return *found;
    }
    void press(std::string_view name)
    {
        button(name).press();
        step(5);
    }
    void choose(std::string_view tabs, int index)
    {
        part<SegmentedTabs>(tabs)->find<Button>(fmt::format("Tab{}", index))->press();
        step();
    }
    /// Returns all visible texts.
    std::string seen() const
    {
        std::string all;
        // Texts are joined by line breaks, so a search can also check which label follows another.
        for (const Label* label : tree.current_scene()->all<Label>())
            if (label->is_shown())
                all += label->text() + "\n";
        return all;
    }
    bool sees(std::string_view text) const { return seen().find(text) != std::string::npos; }
    /// Returns the arguments of the last call with that name, or null if there was none.
    Json sent(std::string_view call) const
    {
        // The search runs backwards because pages repeat their calls, and the latest arguments are
        // the ones of interest.
        for (const auto& [name, with] : std::views::reverse(back_end.calls))
            if (name == call)
                return with;
        return nullptr;
    }

    PreparedBackEnd& back_end = tree.start_service<PreparedBackEnd>();
    NavStack& nav = tree.start_service<NavStack>();
    EventManager* events;
    std::string notices;
};
