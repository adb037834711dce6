#pragma once
#include <filesystem>
#include <string>
#include <vector>

/// Disk space that is reserved in advance, for lines of text that must not be lost while the disk is full.
class Reserve {
public:
    /// Without a file, nothing is stored.
    explicit Reserve(const std::filesystem::path& file);
    ~Reserve();
    Reserve(const Reserve&) = delete;

    /// Includes the lines that an earlier run of the program has left.
    std::vector<std::string> lines() const;
    /// Returns false if no space is left. The line survives the end of this program, but not always that of the
    /// machine.
    bool add(const std::string& line);
    /// Returns false if the old lines may still be on disk.
    bool clear();

private:
    std::string _content() const;

    int _file = -1;
    std::size_t _size = 0; ///< length of the written lines; empty lines follow them
};
