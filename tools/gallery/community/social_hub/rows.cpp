/*
 * Shows friend rows and group rows in their various forms, filled with fixed data and without
 * signing in. RowSamples builds the page and a bar at the top; its two subclasses fill it in
 * ready(), calling add_caption to start a section and then add_row for each row in it. A press
 * goes from the row's signal to the bar's subtitle and starts a coroutine that ends the row's busy
 * state a second later.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/groups/group_row.h"
#include "game/community/people/friend_row.h"
#include "game/connections/countries/player_country_manager.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/tray.h"
#include "tools/gallery/community/social_hub/friend_faces.h"
#include "tools/gallery/community/social_hub/open.h"

namespace {

/// Rows with buttons, in every form. The bar names the button that was pressed last. Each press takes a second, as if a
/// server had to reply.
class RowSamples : public Control {
public:
    RowSamples();

protected:
    // Later rows go into this new tray, until the next caption replaces it.
    void add_caption(std::string caption) { _tray = &_grid->add<Section>(std::move(caption)).add<Tray>(); }
    // Returns the new row so that the caller can chain setup to it.
    template <class Row> Row& add_row();

private:
    template <class Row> Task<> _act(Weak<Row> row);

    CardGrid* _grid;
    // Null until the first add_caption, so a caption has to come before any row.
    Tray* _tray = nullptr;
    TopBar* _bar;
};

// Friends, requests, search results and game invitations, each with the context that decides the
// form of its row.
class FriendRows : public RowSamples {
    void ready() override;
};

// Groups the player belongs to, followed by invitations to groups.
class GroupRows : public RowSamples {
    void ready() override;
};

}

RowSamples::RowSamples()
{
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = add<ScrollView>();
    scroll.place(anchors::FULL);
    auto& frame = scroll.add<Margin>();
    _grid = &frame.add<CardGrid>(340.f, 20.f);
    _bar = &add<TopBar>("Lignes");
    ScreenFrame::apply(&frame, _bar);
}

template <class Row> Row& RowSamples::add_row()
{
    auto& row = _tray->add<Row>();
    // The reference to the row is good here because the row's own signal runs the lambda. The
    // coroutine outlasts the press, so it gets a Weak instead.
    row.action_pressed.connect(this, [this, &row](const std::string& id, const std::string& action) {
        _bar->set_subtitle(id + " : " + action);
        _act<Row>(&row);
    });
    return row;
}

template <class Row> Task<> RowSamples::_act(Weak<Row> row)
{
    co_await seconds(1);
    // The row may have gone during the second, for example when the scene was left.
    if (row)
        row->set_busy(false);
}

void FriendRows::ready()
{
    using enum FriendRow::Context;
    using enum PresenceManager::Status;
    // The service belongs to the tree and outlives this scene, so a second visit must not start
    // another.
    if (!find_service<FriendFaces>())
        tree().provide_service<ProfilePictures>(tree().start_service<FriendFaces>());
    // setup takes no country, so the countries are made known by id before the rows are created.
    for (const auto& [id, country] : {std::pair("zoe", "CA"), {"leroi", "MQ"}, {"awa", "CI"}, {"francoise", "FR"},
             {"gerard", "BE"}, {"ousmane", "SN"}, {"khai", "VN"}, {"max", "CH"}})
        service<PlayerCountryManager>().learn(id, country);
    add_caption("Amis");
    add_row<FriendRow>().setup("zoe", "Zoé", FRIEND, ONLINE);
    add_row<FriendRow>().setup("leroi", "LeRoiDuDoubleSix_972", FRIEND, IN_GAME, false, "", "Déjà en partie");
    add_row<FriendRow>().setup("awa", "Awa", FRIEND, AWAY);
    add_row<FriendRow>().setup("francoise", "Grand-mère Françoise", FRIEND);
    add_caption("Demandes");
    add_row<FriendRow>().setup("gerard", "Papi Gérard", INCOMING);
    add_row<FriendRow>().setup("ousmane", "Tonton Ousmane", OUTGOING);
    add_caption("Joueurs trouvés");
    add_row<FriendRow>().setup("khai", "Nguyễn Minh Khai", SEARCH_RESULT, OFFLINE, false, "@khai_du_59");
    add_row<FriendRow>().setup("max", "Max", SEARCH_RESULT, OFFLINE, true);
    // A player with an empty name, whose handle has to do instead. The id is not in the list of
    // countries above, so this row also has none.
    add_row<FriendRow>().setup(
        "3f9c", "", SEARCH_RESULT, OFFLINE, false, "@joueur-3f9cd84a11", "Ce joueur n'accepte pas les demandes d'ami.");
    add_caption("Invitations à jouer");
    // These ids already occur further up. The subtitle shows only id and action, so a press on
    // either row of "gerard" starts with the same "gerard : ".
    add_row<FriendRow>().setup("gerard", "Papi Gérard", GAME_INVITATION, ONLINE, false, "Tamo Ludo — 2/4 joueurs");
    add_row<FriendRow>().setup(
        "zoe", "Zoé", GAME_INVITATION, ONLINE, false, "Partie indisponible", "Cette partie est complète.");
}

void GroupRows::ready()
{
    constexpr std::int64_t HOUR = 3'600'000, DAY = 24 * HOUR;
    // Message times are counted back from the current time, so their age is the same whenever the
    // scene opens: HOUR / 12 is five minutes, DAY is 24 hours.
    const std::int64_t now = tree().clock().unix_milliseconds();
    add_caption("Groupes");
    add_row<GroupRow>().setup({.group_id = "des",
        .name = "Les Dés Pipés",
        .avatar = "🎲",
        .member_count = 12,
        .role = "OWNER",
        .last_message_at_ms = now - HOUR / 12,
        .last_message_preview = "On remet ça dimanche ? J'apporte le gâteau.",
        .last_message_sender_name = "Papi Gérard",
        .unread_count = 12});
    add_row<GroupRow>().setup({.group_id = "mamie",
        .name = "Dimanche chez Mamie, à 16 h",
        .avatar = "👑",
        .member_count = 5,
        .role = "ADMIN",
        .last_message_at_ms = now - DAY,
        .last_message_preview = "Maman fait des gaufres.",
        .unread_count = 2});
    // A group without picture, role or messages: what is not named keeps its default.
    add_row<GroupRow>().setup({.group_id = "midi", .name = "Équipe du midi", .member_count = 1});
    add_caption("Invitations");
    add_row<GroupRow>().setup({.group_id = "cousins",
        .group_name = "Cousins",
        .invited_by_name = "LeRoiDuDoubleSix_972",
        .member_count = 3,
        .joinable = true});
    // Names no inviter and leaves `joinable` at its default, in contrast to the invitation above.
    add_row<GroupRow>().setup({.group_id = "lions", .group_name = "Les Lions de Lomé", .member_count = 20});
}

void add_row_samples()
{
    scenes::add<FriendRows>("scenes/test/friend_rows");
    scenes::add<GroupRows>("scenes/test/group_rows");
}
