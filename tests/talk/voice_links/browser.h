/*
 * Starts Chromium as a child process and controls it through two pipes with JSON messages that end
 * in a zero byte. open_page() has to come before run(), since it obtains the session in which
 * scripts are evaluated. Calls block until the matching reply arrives or the pipe ends, so one
 * thread is enough.
 */
#pragma once
#include "engine/base/json.h"
#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>

/// A browser without a window, which runs scripts for tests.
class ScriptedBrowser {
public:
    static bool is_there() { return std::filesystem::exists("/usr/bin/chromium"); }

    ScriptedBrowser()
    {
        int orders[2], answers[2];
        if (pipe(orders) != 0 || pipe(answers) != 0)
            return;
        _process = fork();
        if (_process == 0) {
            // Uses high numbers first, so that neither pipe overwrites the other.
            const int in = fcntl(orders[0], F_DUPFD, 20), out = fcntl(answers[1], F_DUPFD, 20);
            // With --remote-debugging-pipe, the browser reads from descriptor 3 and writes to 4.
            dup2(in, 3); // commands for the browser
            dup2(out, 4);
            // Also closes the inherited far ends of the pipes; otherwise the browser would hold
            // its own input open.
            for (int other = 5; other < 100; other++)
                close(other);
            dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
            const std::string folder = "--user-data-dir=" + _folder.string();
            execl("/usr/bin/chromium", "chromium", "--headless", "--no-sandbox", "--disable-gpu", "--no-first-run",
                "--remote-debugging-pipe", "--disable-features=WebRtcHideLocalIpsWithMdns",
                "--allow-loopback-in-peer-connection", folder.c_str(), "about:blank", nullptr);
            // Reached only if execl() fails. _exit() skips the exit handlers copied from the test
            // process.
            _exit(1);
        }
        // Without closing these, _read() would never see the end of the answers after the browser
        // has gone.
        close(orders[0]);
        close(answers[1]);
        _orders = orders[1];
        _answers = answers[0];
    }
    ~ScriptedBrowser()
    {
        _ask("Browser.close", Json::object());
        close(_orders);
        close(_answers);
        // The folder is removed only after the browser has ended and no longer writes to it.
        waitpid(_process, nullptr, 0);
        std::error_code fault;
        std::filesystem::remove_all(_folder, fault);
    }

    /// Opens a page, in which all further scripts run.
    void open_page()
    {
        // Without a session id, the next command goes to the browser itself, not to the previous
        // page.
        _session.clear();
        const std::string page = text_in(_ask("Target.createTarget", {{"url", "about:blank"}}), "targetId");
        _session = text_in(_ask("Target.attachToTarget", {{"targetId", page}, {"flatten", true}}), "sessionId");
    }
    /// Returns the script's result, and waits for it if necessary.
    Json run(const std::string& script)
    {
        const Json reply =
            _ask("Runtime.evaluate", {{"expression", script}, {"awaitPromise", true}, {"returnByValue", true}});
        // An exception yields the whole reply, and a script without a value yields null. Callers
        // can therefore take null as success.
        if (reply.contains("exceptionDetails"))
            return reply;
        const Json& result = dictionary_in(reply, "result");
        return result.contains("value") ? result["value"] : Json();
    }

private:
    Json _ask(const char* method, const Json& with)
    {
        Json order{{"id", ++_count}, {"method", method}, {"params", with}};
        if (!_session.empty())
            order["sessionId"] = _session;
        const std::string text = to_text(order) + '\0';
        if (write(_orders, text.data(), text.size()) != ssize_t(text.size()))
            return {};
        // Skips events and replies to other orders until the id matches.
        for (std::string line; _read(line); line.clear())
            if (const auto reply = parse_json(line); reply && int_in(*reply, "id") == _count)
                return dictionary_in(*reply, "result");
        return {};
    }
    bool _read(std::string& line) const
    {
        for (char c = 0; read(_answers, &c, 1) == 1; line += c)
            if (c == '\0')
                return true;
        return false;
    }

    // Named in the parent before fork(), so both processes agree on it.
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("ludo-browser-" + std::to_string(getpid()));
    pid_t _process = -1;
    int _orders = -1, _answers = -1;
    std::int64_t _count = 0;
    std::string _session;
};
