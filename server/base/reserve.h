#pragma once
#include <filesystem>
#include <string>
#include <vector>

/// A little room that is taken on disk in advance, for lines of text that must not be lost while the disk is full.
class Reserve {
public:
    /// Without a file, nothing is kept.
    explicit Reserve(const std::filesystem::path& file);
    ~Reserve();
    Reserve(const Reserve&) = delete;

    /// Those that a former program has left here, too.
    std::vector<std::string> lines() const;
    /// False when there is no more room. It outlives this program, but not always its machine.
    bool add(const std::string& line);
    /// False while the disk may still hold what stood here.
    bool clear();

private:
    std::string _content() const;

    int _file = -1;
    std::size_t _size = 0; ///< of what is written; behind it stand empty lines
};
