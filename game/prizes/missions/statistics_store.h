#pragma once
#include <map>
#include <string>
#include <vector>

/// Counts events since the game was installed on this device: "captures", and "captures@ranked" for those in ranked
/// matches.
class StatisticsStore {
public:
    StatisticsStore();

    void increment(const std::string& stat, int amount = 1) { increment_many({stat}, amount); }
    void increment_many(const std::vector<std::string>& stats, int amount = 1);
    int get_stat(const std::string& stat, int otherwise = 0) const;
    /// Writes the counts to disk. Otherwise, those since the last call are lost when the game ends.
    void save() const;
    /// Resets all counts.
    void reset_session();

private:
    std::map<std::string, int> _counts;
};
