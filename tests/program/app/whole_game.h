#pragma once
#include "engine/gpu/device.h"
#include "engine/platform/scripted_device.h"
#include "engine/ui/widgets/label.h"
#include "game/program/app/options.h"
#include "game/program/app/program.h"
#include "tests/connections/online/online_game.h"
#include <filesystem>
#include <fstream>

/// The whole game with all its modules.
struct WholeGame {
    WholeGame()
    {
        device.resize({390, 844});
        program.open("");
        run(1);
        network().requested.connect([this](const HttpRequest& request) {
            for (const auto& [name, value] : request.headers)
                sent += value + "\n";
            sent += request.address + "\n" + request.body + "\n";
        });
    }

    void run(double seconds)
    {
        for (double passed = 0; passed < seconds; passed += 0.05)
            program.tree().step(0.05);
    }
    /// Runs the game until the task has ended, and then half a second more.
    template <class T> void done(const Task<T>& task)
    {
        for (int i = 0; task.is_running() && i < 600; i++)
            program.tree().step(0.05);
        ASSERT_TRUE(task.is_done());
        run(0.5);
    }
    static InsideNetwork& network() { return static_cast<InsideNetwork&>(service<Network>()); }
    /// Creates an account, and returns the token of its session.
    std::string token_of(const std::string& email)
    {
        std::string token;
        const Json wish{{"email", email}, {"password", "12345678"}, {"create", true}};
        network().back_end().calls.take({"sign_in_email", wish.dump(), "", "", "127.0.0.1"},
            [&](int, const std::string& answer) { token = text_in(*parse_json(answer), "token"); });
        return token;
    }

    /// Returns the content of all files in the player's folder.
    static std::string kept()
    {
        std::string all;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(user_folder().path_of("")))
            if (entry.is_regular_file()) {
                std::ifstream file(entry.path());
                all += entry.path().filename().string() + ": " + std::string(std::istreambuf_iterator(file), {}) + "\n";
            }
        return all;
    }
    /// Returns all texts on the screen.
    std::string seen()
    {
        std::string all;
        for (const Label* label : program.tree().root().all<Label>())
            if (label->is_shown())
                all += label->text() + "\n";
        return all;
    }

    FreshUserFolder folder;
    ScriptedDevice device;
    const bool can_draw = (gpu::start_off_screen(), true);
    Program program{device, Options{.picture = "none.png"}};
    std::string sent; ///< everything that was sent over HTTP
};
