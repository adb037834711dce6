/*
 * Gives a test a temporary folder, runs shell commands in it and keeps what they print. A test
 * writes its input, calls run(), then looks at the exit code, the files and `log`. The log covers
 * the latest run alone, so has_said() must come before the next one.
 */
#pragma once
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

/// A temporary folder in which a tool is run.
class ToolFolder {
public:
    ToolFolder() { std::filesystem::create_directories(_path); }
    // Removes links but not what they point to, so linked project folders survive.
    ~ToolFolder() { std::filesystem::remove_all(_path); }

    void write(const std::string& file, const std::string& text) const
    {
        std::filesystem::create_directories((_path / file).parent_path());
        std::ofstream(_path / file, std::ios::binary) << text;
    }
    // A missing file gives an empty text, like an empty one.
    std::string read(const std::string& file) const
    {
        std::ifstream stream(_path / file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    /// Returns the exit code. The output is stored in `log`.
    int run(const std::string& command)
    {
        log.clear();
        FILE* output = popen(("cd \"" + _path.string() + "\" && " + command + " 2>&1").c_str(), "r");
        for (int c; (c = std::fgetc(output)) != EOF;)
            log += char(c);
        const int status = pclose(output);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
    bool has_said(const std::string& words) const { return log.find(words) != log.npos; }

    std::string log;

private:
    // Named after the process, so two of these must not live at once in one process: they would
    // share the folder, and the first to go would delete it.
    const std::filesystem::path _path =
        std::filesystem::temp_directory_path() / ("ludo-tool-" + std::to_string(getpid()));
};
