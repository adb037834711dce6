#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/table/nameplate/player_tag_data.h"

class CountryFlag;
class Label;
class Picture;

/// A player's name plate: profile picture, name, country, and the items that the player wears.
class PlayerTagRenderer : public PanelBox {
public:
    /// MEDIUM: without title, signature and glow. MINIMAL: only a small profile picture and the name.
    enum DetailLevel { FULL, MEDIUM, MINIMAL };

    explicit PlayerTagRenderer(DetailLevel level = FULL);
    void set_tag(PlayerTagData tag);
    void show_seat(int seat) { set_tag(PlayerTagData::for_seat(seat)); }
    void clear() { set_tag({}); }

    void set_detail_level(DetailLevel level);
    /// Puts the profile picture above the name, which can then have two lines.
    void set_stacked(bool stacked);
    /// Replaces the size that belongs to the detail level.
    void set_avatar_size_override(Avatar::Size size);
    /// Pass false if the profile picture is already shown beside the plate.
    void set_show_avatar(bool shown);
    void set_effects_enabled(bool enabled);
    /// The width that is available for the plate; -1 for no limit.
    void set_max_width(float width);
    /// Moves the name out of the plate into `place`, or back if that is null.
    void set_name_place(Box* place);
    /// Can be styled. The flag adapts to the size of the letters.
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
    std::optional<Avatar::Size> _avatar_size_override;
    bool _is_stacked = false, _effects_enabled = true;
    float _max_width = -1;
    Box* _name_place = nullptr;
};
