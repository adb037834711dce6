#pragma once
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_tips.h"
#include "game/table/tutorial/concept.h"
#include <deque>
#include <set>

class TutorialPopup;

/// Tells the people at this device a rule when they meet it, one tip at a time, until they know it.
class TutorialManager : public Node, public MatchTips {
public:
    static constexpr int OVERLAY_LAYER = 120;

    /// Asks for a tip. Nothing happens when it is switched off, on screen or waiting already.
    void show_concept(std::string_view concept_id);
    /// It is too late for that tip: what it asks for is done.
    void withdraw(std::string_view concept_id);
    bool is_dismissed(std::string_view concept_id) const { return _dismissed.contains(concept_id); }
    bool is_showing(std::string_view concept_id) const override;
    bool explains(std::string_view reason) const override;
    float lower_edge() const override;
    void confirm_current(bool dont_show_again = false);
    TutorialPopup& popup() const { return *_popup; }

    /// Every tip can be shown again.
    void reset_all();
    void reset_for_tests();

    Signal<std::string> concept_shown;
    Signal<std::string, bool> concept_dismissed; ///< closed; whether for good

private:
    void ready() override;
    void _follow_match();
    Task<> _show_next();
    void _save() const;

    TutorialPopup* _popup = nullptr;
    std::set<std::string, std::less<>> _dismissed;
    std::set<std::string_view> _old_news; ///< what has happened in this match
    std::deque<const Concept*> _queue;
    const Concept* _current = nullptr;
    bool _awaits_board = false;
};
