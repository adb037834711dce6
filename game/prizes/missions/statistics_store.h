#pragma once
#include <map>
#include <string>
#include <vector>

/// How often things have happened since the game came to this device: "captures", and "captures@ranked" for those in
/// ranked matches.
class StatisticsStore {
public:
    StatisticsStore();

    void increment(const std::string& stat, int amount = 1) { increment_many({stat}, amount); }
    void increment_many(const std::vector<std::string>& stats, int amount = 1);
    int get_stat(const std::string& stat, int otherwise = 0) const;
    /// What has been counted since the last time outlives the game only then.
    void save() const;
    /// All begin anew.
    void reset_session();

private:
    std::map<std::string, int> _counts;
};
