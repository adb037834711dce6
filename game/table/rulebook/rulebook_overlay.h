#pragma once
#include "engine/ui/layer.h"
#include "game/interface/navigation/rule_help.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/table/rulebook/rulebook_screen.h"

/// The rule book as an overlay. The screen below it continues, but receives no input.
class RulebookOverlay : public RulebookScreen, public Closable {
public:
    explicit RulebookOverlay(std::string topic);
    void close() override;
    bool is_closing() const { return _is_closing; }

private:
    void ready() override;
    void leave() override;
    /// Tells the player if the match has other rules than those that the book teaches.
    void _compare_rules();
    bool rest_of_input(const InputEvent& event) override;

    bool _is_closing = false;
};

/// Opens the book for other modules.
class RulebookHelp : public Node, public RuleHelp {
public:
    static constexpr int LAYER = 122; ///< above the tips, which can open the book

    /// If the book is already open, it turns to the topic.
    void open(const std::string& topic) override;
    /// Null if the book is closed or about to close.
    RulebookOverlay* current() const;

private:
    Weak<RulebookOverlay> _current;
};
