#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/table/nameplate/player_tag_data.h"

class CountryFlag;
class Label;
class Picture;

/// The plate that presents a player: his face, name and country, and what he wears.
class PlayerTagRenderer : public PanelBox {
public:
    /// MEDIUM: without title, signature and glow. MINIMAL: a small face and the name.
    enum DetailLevel { FULL, MEDIUM, MINIMAL };

    explicit PlayerTagRenderer(DetailLevel level = FULL);
    void set_tag(PlayerTagData tag);
    void show_seat(int seat) { set_tag(PlayerTagData::for_seat(seat)); }
    void clear() { set_tag({}); }

    void set_detail_level(DetailLevel level);
    /// The face above, the name in up to two lines below.
    void set_stacked(bool stacked);
    /// Whatever the level says.
    void set_avatar_size(Avatar::Size size);
    /// False where his face stands beside the plate.
    void set_avatar_shown(bool shown);
    void set_effects_enabled(bool enabled);
    /// The room that its surroundings have for it; -1: all it wants.
    void set_max_width(float width);
    /// The name stands there, and no more within the plate; nothing: within it.
    void set_name_place(Box* place);
    /// To be restyled; the flag is as high as its letters.
    Label& name_label() const { return _name; }

protected:
    void enter() override;
    float content_natural_width() const override;
    void draw(Canvas& canvas) override;
    void theme_change() override;

private:
    void _arrange_parts();
    void _refresh();
    void _fit();

    Column& _column = add<Column>(2);
    Row& _row = _column.add<Row>(6);
    Avatar& _avatar;
    Picture& _badge;
    CountryFlag& _flag;
    Label& _name;
    Label& _title;
    Picture& _signature;

    PlayerTagData _tag;
    Color _glow{0, 0, 0, 0};
    DetailLevel _level;
    std::optional<Avatar::Size> _avatar_size;
    bool _is_stacked = false, _has_effects = true;
    float _max_width = -1;
    Box* _name_place = nullptr;
};
