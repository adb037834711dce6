#pragma once
#include "engine/ui/layer.h"
#include "game/interface/navigation/rule_help.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/table/rulebook/rulebook_screen.h"

/// The rule book over whatever is on screen, which goes on beneath and hears nothing of what the reader does.
class RulebookOverlay : public RulebookScreen, public Closable {
public:
    explicit RulebookOverlay(std::string topic);
    void close() override;
    bool is_closing() const { return _is_closing; }

private:
    void ready() override;
    void leave() override;
    /// The book teaches the house's.
    void _compare_rules();
    bool rest_of_input(const InputEvent& event) override;

    bool _is_closing = false;
};

/// Opens the book when any room asks for it.
class RulebookHelp : public Node, public RuleHelp {
public:
    static constexpr int LAYER = 122;

    /// Turns to that topic where the book is open already.
    void open(const std::string& topic) override;
    /// Nothing while it is closed, or about to be.
    RulebookOverlay* current() const;

private:
    Weak<RulebookOverlay> _current;
};
