#pragma once
#include "engine/scene/node.h"
#include <map>
#include <mutex>

/// The one door by which other threads reach the game.
///
///     Mailbox& mail = service<Mailbox>(); // on the main thread
///     std::thread([&mail, address] { mail.post([reply = fetch(address)] { service<Shop>().take(reply); }); });
///
/// What a thread posts is run on the main one at the start of the next frame, in the order in which it came. A resting
/// device wakes up for it; while nothing comes, no frame is made.
///
/// A thread touches nothing else of the engine but the log and what is said to work on any thread: no node, signal or
/// task, no `service<>()`, and no Weak, not even to copy or drop one. What a letter captures dies on the main thread,
/// read or not, so whatever must not die elsewhere is moved into one.
///
/// Whoever starts a thread joins it in his destructor, and was himself started after this service.
class Mailbox : public Node {
public:
    /// `wake` ends the device's rest; it is called from any thread.
    explicit Mailbox(std::function<void()> wake = [] { }) : _wake(std::move(wake)) { }

    /// From any thread.
    template <std::invocable Letter> void post(Letter letter)
    {
        _post(std::make_unique<LetterOf<Letter>>(std::move(letter)));
    }

    /// Where threads reach one Object: `home.post([news = read()](Chat& chat) { chat.take(news); })`. They may copy and
    /// drop it freely; what comes when the Object has gone is thrown away.
    template <class T> class Address {
    public:
        /// From any thread.
        template <std::invocable<T&> Letter> void post(Letter letter) const
        {
            _mail->post([mail = _mail, id = _id, receiver = _receiver, letter = std::move(letter)]() mutable {
                if (mail->_lives(id))
                    letter(*receiver);
            });
        }

    private:
        friend Mailbox;
        Address(Mailbox& mail, T& receiver) : _mail(&mail), _receiver(&receiver), _id(receiver.id()) { }

        Mailbox* _mail;
        T* _receiver;
        std::uint64_t _id;
    };
    /// On the main thread.
    template <std::derived_from<Object> T> Address<T> address_of(T& receiver)
    {
        _note(receiver);
        return Address<T>(*this, receiver);
    }

private:
    struct Letter {
        virtual ~Letter() = default;
        virtual void open() = 0;
    };
    template <class Content> struct LetterOf final : Letter {
        explicit LetterOf(Content content) : content(std::move(content)) { }
        void open() override { content(); }
        Content content;
    };

    void ready() override;
    void _post(std::unique_ptr<Letter> letter);
    void _hand_out();
    void _note(Object& receiver);
    bool _lives(std::uint64_t id) const;

    const std::function<void()> _wake;
    std::mutex _mutex;
    std::vector<std::unique_ptr<Letter>> _letters; ///< under the lock
    std::map<std::uint64_t, Weak<Object>> _receivers;
    std::size_t _most_receivers = 16; ///< when there are more, those who have gone are forgotten
};
