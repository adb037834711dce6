/*
 * Provides the fixture for the standings tests: a desk whose back end is replaced by one that the
 * test controls. Screens and managers call it as usual; it records each call, waits, and then runs
 * the function stored under the call's name. Tests change the player by setting `me` and then
 * emitting `player_changed`, since the assignment alone notifies nobody.
 */
#pragma once
#include "engine/ui/widgets/label.h"
#include "game/community/standings/match_history_manager.h"
#include "game/community/standings/open.h"
#include "game/community/standings/player_stats_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "tests/home/menus/desk.h"

/// A back end whose answers are set by the test, and arrive half a second later.
struct Chronicle final : BackendTransport {
    bool is_authenticated() const override { return !me.empty(); }
    bool is_guest() const override { return has_only_device; }
    std::string get_user_id() const override { return me; }
    bool is_socket_connected() const override { return true; }
    Task<bool> ensure_authenticated_async() override { co_return is_authenticated(); }
    Task<bool> ensure_online_ready_async() override { co_return is_authenticated(); }
    Task<BackendAnswer> call_async(std::string name, Json with) override
    {
        // Recorded before the wait, so calls still in progress are counted too.
        calls.emplace_back(name, with);
        co_await seconds(0.5);
        // Looked up only after the wait: a test that replaces an answer meanwhile also changes the
        // reply to a running call. A name without an answer gives status 500.
        const auto answer = answers.find(name);
        co_return answer == answers.end() ? BackendAnswer{500, "", nullptr}
                                          : BackendAnswer{200, "", answer->second(with)};
    }
    Task<BackendAnswer> socket_call_async(std::string name, Json with) override { return call_async(name, with); }
    int times(std::string_view name) const
    {
        return int(std::ranges::count(calls, name, &std::pair<std::string, Json>::first));
    }

    // Empty when nobody is signed in.
    std::string me = "me";
    bool has_only_device = false;
    std::map<std::string, std::function<Json(const Json&)>> answers;
    std::vector<std::pair<std::string, Json>> calls;
};

/// Tests the screens for statistics, matches and leaderboards.
struct Records : Desk {
    Records()
    {
        // The back end must be provided before the standings open, so that their services can find
        // it.
        tree.provide_service<BackendTransport>(back_end);
        open_standings(tree);
    }
    /// Returns all visible texts, one per line.
    std::string seen() const
    {
        std::string all;
        for (const Label* label : tree.current_scene()->all<Label>())
            if (label->is_shown() && !label->text().empty())
                all += label->text() + "\n";
        return all;
    }
    bool sees(std::string_view text) const { return seen().find(text) != std::string::npos; }

    // Initialised before the constructor's body, which already uses it.
    Chronicle& back_end = tree.start_service<Chronicle>();
};
