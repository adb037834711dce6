#pragma once
#include "game/connections/friends/presence_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/display/notices.h"
#include "tests/connections/online/online_table.h"

/// A player with the services of the game that know friends.
struct Person final : Notices, OnlineDevice {
    /// Shares the back end of `other`, or creates one with these settings.
    explicit Person(Person* other, const ServerSettings& settings) : OnlineDevice(other, settings)
    {
        tree.provide_service<Notices>(*this);
        start();
    }
    /// Starts the game, or restarts it.
    void start()
    {
        tree.make_current();
        for (Node* former : {static_cast<Node*>(presence), static_cast<Node*>(social), static_cast<Node*>(manager)})
            if (former)
                former->queue_free();
        manager = &tree.start_service<NetworkManager>();
        tree.provide_service<BackendTransport>(*manager);
        tree.provide_service<MatchLink>(*manager);
        tree.start_service<PlayerIdentity>();
        social = &tree.start_service<SocialManager>();
        presence = &tree.start_service<PresenceManager>();
        presence->presence_changed.connect(
            [this](const std::string&, auto, PresenceManager::Status status) { changes.push_back(status); });
    }
    /// Makes this player's tree the current one. Call it before anything that the player does.
    Person& act()
    {
        tree.make_current();
        return *this;
    }
    PresenceManager::Status sees(const Person& other) { return act().presence->get_presence(other.id); }
    void notify_local(const std::string&, const std::string&, const std::string&) override { }
    void notify_presence(const std::string&, const std::string& name) override { last_to_come = name; }

    SocialManager* social = nullptr;
    PresenceManager* presence = nullptr;
    std::string id;
    std::vector<PresenceManager::Status> changes; ///< of all other players
    std::string last_to_come; ///< the name in the last notice about a friend who came online
};

/// Several players with accounts at one back end. Their trees run in turn.
class Company {
public:
    explicit Company(std::initializer_list<const char*> names)
    {
        for (const char* name : names) {
            Person* host = _people.empty() ? nullptr : _people[0].get();
            Person& person = *_people.emplace_back(std::make_unique<Person>(host, _settings));
            EXPECT_TRUE(
                done(person, person.manager->signup_email_async(name + std::string("@example.com"), "12345678")).ok);
            EXPECT_TRUE(done(person, person.manager->set_display_name_async(name)));
            EXPECT_TRUE(done(person, person.manager->ensure_online_ready_async()));
            person.id = person.manager->get_user_id();
        }
        step(1);
    }
    ~Company()
    {
        // Each device restores the user folder of the one before it, so the last one must end first
        while (!_people.empty())
            _people.pop_back();
    }
    Person& operator[](std::size_t place) { return *_people[place]; }
    BackEnd& back_end() { return _people[0]->network.back_end(); }

    void step(double seconds)
    {
        for (double passed = 0; passed < seconds; passed += 0.05)
            for (const auto& person : _people)
                person->tree.step(0.05);
    }
    /// Runs all games until the person's task is done, and returns its result.
    template <class T> T done(Person& person, const Task<T>& task)
    {
        for (int i = 0; task.is_running() && i < 600; i++)
            step(0.05);
        person.tree.make_current();
        EXPECT_TRUE(task.is_done());
        if constexpr (!std::is_void_v<T>)
            return task.is_done() ? task.result() : T();
    }
    void befriend(Person& one, Person& other)
    {
        EXPECT_TRUE(done(one, one.act().social->send_friend_request_async(other.id)).ok);
        EXPECT_TRUE(done(other, other.act().social->accept_friend_request_async(one.id)).ok);
        step(0.5);
    }
    void restart_back_end()
    {
        for (const auto& person : _people)
            person->act().network.use(nullptr);
        _people[0]->act().network.restart();
        for (const auto& person : _people)
            if (person != _people[0])
                person->act().network.use(_people[0]->network.shared_back_end());
    }

private:
    FreshUserFolder _home; ///< the back end's folder
    const ServerSettings _settings{.folder = user_folder().path_of("")};
    std::vector<std::unique_ptr<Person>> _people;
};
