/*
 * Shows the chat screen in two ways. The written samples fill it with fixed messages whose ages
 * are counted back from the current time, and can add a half-typed draft above a painted keyboard.
 * The live sample signs the player in at the in-process back end, makes a friend there, starts a
 * service that writes as this friend, and then moves on to the real chat screen. Only the live one
 * needs the network.
 */
#include "engine/base/text.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/panel.h"
#include "game/community/social_hub/dm_chat_screen.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/keyboard_avoider.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/messages/messages.h"
#include "tools/gallery/community/conversations/open.h"

namespace {

// One line of a written conversation. The lists run from the oldest to the newest, so
// `minutes_ago` falls from entry to entry.
struct Said {
    std::string who; ///< "" for the player
    std::string text;
    int minutes_ago = 0;
};

/// A conversation with fixed messages, which needs no back end.
class WrittenSample : public ChatScreenBase {
public:
    WrittenSample(std::string name, std::vector<Said> messages, bool is_group, std::string draft)
        : _name(std::move(name)),
          _messages(std::move(messages)),
          _is_group(is_group),
          _draft(std::move(draft))
    {
    }

private:
    void ready() override;
    Task<> open_conversation_async() override { co_return; }
    // There is no channel behind a written sample, so opening it and sending to it are stubs.
    Task<std::string> open_channel_async() override { co_return ""; }
    WritingDesk::Send sender() const override
    {
        // Ignores its arguments and returns a default task, so nothing typed here reaches a back
        // end.
        return [](std::string, std::string) { return Task<SentMessage>(); };
    }
    bool colors_authors() const override { return _is_group; }
    Task<> _type();

    const std::string _name;
    const std::vector<Said> _messages;
    const bool _is_group;
    const std::string _draft; ///< if set, the player is typing this text on a phone
};

/// Opens the conversation with a friend who writes all the time.
class LiveSample : public Control {
private:
    void ready() override { _go(); }
    Task<> _go();
};

/// Lets the friend write. It is a service, so that it continues after the change to the conversation's screen.
class BusyFriend : public Node {
public:
    // Never finishes, so callers must not await it. The id is taken by value because the coroutine
    // outlives the call.
    Task<> write(std::string id);
};

}

void WrittenSample::ready()
{
    constexpr std::int64_t MINUTE = 60'000;
    // The base class goes first, before its bar and thread are used.
    ChatScreenBase::ready();
    Avatar& face = install_header_identity([] { });
    bar().set_title(_name);
    if (_is_group) {
        bar().set_subtitle("6 membres");
        face.set_icon_name("🍀");
    } else {
        bar().set_subtitle("En ligne");
        // The name also serves as the user id, since no account exists.
        face.set_user_id(_name);
        face.set_status(Avatar::ONLINE);
        bar().add_action(std::make_unique<IconButton>("dice"));
        tint_subtitle(Tokens::color("accent_success"));
    }
    bar().add_action(std::make_unique<IconButton>(_is_group ? "info" : "more"));
    std::vector<ChannelMessage> messages;
    for (const auto& [who, text, minutes_ago] : _messages) {
        // The id is the message's position, "0" for the first, because the list is measured before
        // the message is added.
        ChannelMessage message{.message_id = std::to_string(messages.size()), .sender_id = who, .username = who};
        message.text = text;
        message.created_at_ms = tree().clock().unix_milliseconds() - minutes_ago * MINUTE;
        messages.push_back(std::move(message));
    }
    show_messages(std::move(messages));
    // The messages must be there first, and the scrolling comes last. 100 minutes falls into a gap
    // in the samples: Papi's messages from 120 minutes ago count as read, those from 3 and 2
    // minutes ago as unread.
    thread().add_unread_separator(tree().clock().unix_milliseconds() - 100 * MINUTE);
    thread().scroll_to_unread();
    // Starts the coroutine without waiting; it goes on over the next frames.
    if (!_draft.empty())
        _type();
}

Task<> WrittenSample::_type()
{
    constexpr float SHARE = 0.42f; // of the screen's height, covered by the keyboard
    setup_chat("", 500);
    composer().set_text(_draft);
    // Dereferenced at once, so the composer must contain a control of this name.
    auto& field = *composer().find<Control>("MessageInput");
    field.grab_focus();
    // A plain area in place of the phone's keyboard, from 58% of the height down to the bottom
    // edge.
    add<ColorFill>(Color::hex("#3A3F4B")).place({0, 1 - SHARE, 1, 1});
    // Repeats the request for ten frames and reads the height anew each time, so that a layout
    // which is still changing is followed.
    for (int i = 0; i < 10; i++) {
        co_await next_frame();
        service<KeyboardAvoider>().raise_above_keyboard(&field, SHARE * size().y);
    }
}

Task<> BusyFriend::write(std::string id)
{
    static constexpr const char* PHRASES[] = {"Tu joues ce soir ?", "Attends, je finis de mettre la table",
        "J'arrive dans dix minutes, le temps de coucher les petits. Gardez-moi la place des bleus !", "😂",
        "Revanche ?"};
    auto& back_end = service<InsideNetwork>().back_end();
    auto& messages = back_end.part<Messages>();
    // The channel belongs to this friend and the signed-in player, so the sign-in must be
    // complete.
    const std::string channel = messages.open_channel_of_two(id, service<NetworkManager>().get_user_id());
    for (int i = 0;; i++) {
        messages.write(channel, id, PHRASES[i % 5], "friend" + std::to_string(i));
        // The first 40 messages come without a delay and give the conversation a past; from then
        // on one follows every 0.7 seconds.
        co_await seconds(i < 40 ? 0 : 0.7);
        // Moves the back end's clock on between the early messages, which would otherwise be
        // almost simultaneous.
        if (i < 40)
            back_end.clock.advance(1);
    }
}

Task<> LiveSample::_go()
{
    auto* inside = find_service<InsideNetwork>();
    // Leaves the scene empty when the network is not the in-process one.
    if (!inside)
        co_return;
    auto& network = service<NetworkManager>();
    co_await network.signup_email_async("mai@example.com", "12345678");
    auto& accounts = inside->back_end().part<Accounts>();
    const std::string id = accounts.create({"device", "a friend's"});
    accounts.rename(id, "Papi Gérard");
    auto& friends = inside->back_end().part<Friends>();
    // Added from both sides, so that neither is left with a mere request.
    friends.add(id, network.get_user_id());
    friends.add(network.get_user_id(), id);
    co_await network.ensure_online_ready_async(); // late, to avoid a notice about the new friend
    // Not awaited, as the friend never stops writing. The short wait that follows gives him a head
    // start before the screen opens.
    tree().start_service<BusyFriend>().write(id);
    co_await seconds(0.5);
    // Must be set before the push, since it tells the chat screen whose conversation to open.
    DmChatDoor::pending_user_id = id;
    service<NavStack>().push(std::string(DmChatDoor::SCENE));
}

// The builder copies the messages, so the scene can be opened repeatedly. It keeps `name` as a
// pointer, which must therefore be a literal or live equally long.
static void _add(
    const char* path, const char* name, std::vector<Said> messages, bool is_group = false, std::string draft = "")
{
    scenes::add(path, [=] { return std::make_unique<WrittenSample>(name, messages, is_group, draft); });
}

void open_gallery_conversations(Tree&)
{
    // Counted in minutes, to fit `minutes_ago`: a day is 1440.
    constexpr int HOUR = 60, DAY = 24 * HOUR;
    const std::string papi = "Papi Gérard";
    const std::vector<Said> with_papi{{papi, "Trois pions en prison. TROIS.", 2 * DAY + 1},
        {papi, "Dans ma propre maison.", 2 * DAY}, {"", "C'était mérité papi 😇", 2 * DAY - 3},
        {"", "On remet ça mercredi après le goûter ? Maman fait des gaufres", 2 * DAY - 4},
        {papi, "D'accord. Mais c'est moi qui prends les jaunes.", 2 * HOUR + 5}, {"", "🎲🎲", 2 * HOUR},
        {papi, "J'ai montré les barrières à ta grand-mère. Tu ne passeras plus.", 3}, {papi, "Elle triche déjà.", 2}};
    _add("scenes/test/conversation", "Papi Gérard", with_papi);
    std::string long_text;
    // Seven rounds add 194 characters, so the text passes 490 at the eighteenth phrase and ends
    // with 501.
    for (int i = 0; text_length(long_text) < 490; i++)
        long_text += i % 7 == 3 ? "gardez-moi la place des bleus ! " : "j'arrive dans dix minutes, ";
    // Mixes what strains a layout: a long text, a word without a break, Arabic from right to left,
    // and joined emoji.
    _add("scenes/test/conversation_group", "Les bons pions du dimanche soir",
        {{papi, "Trois pions en prison. TROIS.", DAY + 9}, {"Awa", "👏🏽👏🏽", DAY + 8},
            {"LeRoiDuDoubleSix_972", "Ok", DAY + 5}, {"LeRoiDuDoubleSix_972", long_text, 50},
            {"Zoé", "Donaudampfschiffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft", 40},
            {"Naïm", "مرحبا كيف حالك اليوم؟ هل نلعب؟", 30}, {"", long_text, 20},
            {"Tom", "👩‍👩‍👧‍👦 vous venez ?", 1}},
        true);
    // `substr` counts bytes; the text is plain ASCII, so no character is cut in half.
    _add("scenes/test/conversation_typing", "Papi Gérard", with_papi, false, long_text.substr(0, 410));
    _add("scenes/test/conversation_empty", "Papi Gérard", {});
    scenes::add<LiveSample>("scenes/test/conversation_live");
}
