/*
 * Collects functions from other threads under a lock and runs them when the tree emits
 * `collecting_replies`.
 */
#include "engine/scene/mailbox.h"
#include "engine/scene/tree.h"

void Mailbox::ready()
{
    tree().collecting_replies.connect(this, &Mailbox::_deliver);
}

void Mailbox::_post(std::unique_ptr<Letter> letter)
{
    {
        const std::lock_guard lock(_mutex);
        _letters.push_back(std::move(letter));
        if (_letters.size() > 1)
            return; // the first letter has already called `_wake`
    }
    _wake();
}

void Mailbox::_deliver()
{
    std::vector<std::unique_ptr<Letter>> letters;
    {
        // The lock covers only the swap, so a letter may itself post without a deadlock. That post
        // waits for the next delivery.
        const std::lock_guard lock(_mutex);
        letters.swap(_letters);
    }
    for (auto& letter : letters) {
        letter->open();
        letter.reset();
    }
}

void Mailbox::_remember(Object& receiver)
{
    if (_receivers.size() >= _cleanup_size) {
        std::erase_if(_receivers, [](const auto& entry) { return !entry.second; });
        // Doubling keeps cleanups rare: if 10 receivers survive, the next one comes at 36.
        _cleanup_size = 2 * _receivers.size() + 16;
    }
    _receivers.try_emplace(receiver.id(), receiver);
}

bool Mailbox::_is_alive(std::uint64_t id) const
{
    const auto found = _receivers.find(id);
    return found != _receivers.end() && found->second;
}
