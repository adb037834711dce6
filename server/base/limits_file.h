#pragma once
#include <map>
#include <string>
#include <vector>

/// What `server.cfg` says: one `name = value` a line. What counts for nothing there is noted with what to write
/// instead; no value of a text is, as it may be a key.
class LimitsFile {
public:
    explicit LimitsFile(const std::string& text);

    void field(const char* name, std::string& value);
    void field(const char* name, double& value, double least);
    void field(const char* name, int& value, int least);

    /// Once all fields have been read.
    std::vector<std::string> mistakes() const;

private:
    const std::string* _find(const char* name);

    std::map<std::string, std::string> _written;
    std::vector<std::string> _known, _mistakes;
};
