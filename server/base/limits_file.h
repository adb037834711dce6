#pragma once
#include <map>
#include <string>
#include <vector>

/// Reads `server.cfg`, which has a `name = value` in each line. Lines without effect are reported with what to write
/// instead. The value of a text is never reported, as it may be a key.
class LimitsFile {
public:
    explicit LimitsFile(const std::string& text);

    void field(const char* name, std::string& value);
    void field(const char* name, double& value, double least);
    void field(const char* name, int& value, int least);

    /// Call this once all fields have been read.
    std::vector<std::string> mistakes() const;

private:
    const std::string* _find(const char* name);

    std::map<std::string, std::string> _written;
    std::vector<std::string> _known, _mistakes;
};
