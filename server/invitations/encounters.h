#pragma once
#include "server/base/back_end.h"

/// Remembers for a week who has played with whom.
class Encounters : public Object {
public:
    explicit Encounters(BackEnd& back_end);
    ~Encounters() override { cut_ties(); }

    bool have_met(const std::string& one, const std::string& other) const;

private:
    /// He has begun a match, or ended one.
    void _note(const std::string& user_id);
    void _forget_old();

    BackEnd& _back_end;
    Database& _database;
    Alarm _clearance{_back_end, [this] { _forget_old(); }};
};
