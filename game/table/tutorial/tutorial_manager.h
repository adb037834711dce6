#pragma once
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_tips.h"
#include "game/table/tutorial/concept.h"
#include <deque>
#include <set>

class TutorialPopup;

/// Explains a rule to the players on this device when it first matters, one tip at a time, until they know it.
class TutorialManager : public Node, public MatchTips {
public:
    static constexpr int OVERLAY_LAYER = 120;

    /// Requests a tip. Does nothing if the tip is turned off, visible or already waiting.
    void show_concept(std::string_view concept_id);
    /// Removes a tip because the player has already done what it asks for.
    void withdraw(std::string_view concept_id);
    bool is_dismissed(std::string_view concept_id) const { return _dismissed.contains(concept_id); }
    bool is_showing(std::string_view concept_id) const override;
    bool explains(std::string_view reason) const override;
    float lower_edge() const override;
    void confirm_current(bool dont_show_again = false);
    TutorialPopup& popup() const { return *_popup; }

    /// Allows all tips to be shown again.
    void reset_all();
    void reset_for_tests();

    Signal<std::string> concept_shown;
    Signal<std::string, bool> concept_dismissed; ///< id, and whether the player has turned the tip off

private:
    void ready() override;
    void _follow_match();
    Task<> _show_next();
    void _save() const;

    TutorialPopup* _popup = nullptr;
    std::set<std::string, std::less<>> _dismissed;
    std::set<std::string_view> _shown_once; ///< tips about events of this match, which come only once
    std::deque<const Concept*> _queue;
    const Concept* _current = nullptr;
    bool _awaits_board = false;
    bool _is_player_asked = false; ///< about an item
};
