/*
 * Links connections inside one process, so that games can exchange packets without a network. An
 * offer or answer carries the id of its sender as text, and the receiver looks that id up in
 * `living`, which all games share. Accepting the answer connects both ends unless `is_cut` is set.
 * From then on a packet is queued at the other end and emitted when a frame of that end's tree
 * starts.
 */
#pragma once
#include "engine/scene/tree.h"
#include "game/talk/voice_links/peer_connection.h"
#include <deque>

/// Connections between games in this process, whose trees run in turn. The description of a connection is its id.
class Wires final : public PeerConnections {
public:
    class Wire final : public PeerConnection {
    public:
        explicit Wire(Wires& wires) : wires(wires)
        {
            wires.living.push_back(this);
            wires.count++;
            // Packets wait for the tree that is current at construction, so handlers run in the
            // receiver's turn and not inside send(). The queue is emptied before the loop, so
            // packets that handlers cause meanwhile wait for the next frame.
            Tree::current().frame_started.connect(this, [this] {
                for (const auto& [channel, packet] : std::exchange(arriving, {}))
                    received.emit(channel, packet);
            });
        }
        ~Wire() override
        {
            std::erase(wires.living, this);
            // The loop runs over a copy because set_state() emits a signal, whose handlers may
            // change `living`.
            for (Wire* wire : std::vector(living))
                if (wire->other == this) {
                    // A later send() of the other end would otherwise write into a destroyed
                    // object.
                    wire->other = nullptr;
                    if (wire->state() == CONNECTED)
                        wire->set_state(DISCONNECTED);
                }
        }
        void make_offer() override { described.emit("offer", std::to_string(id())); }
        // Returns false if no living connection has this id. For example, 7 offers "7", 9 stores 7
        // as its other end and answers "9", then 7 finds 9 and connects both.
        bool set_remote_description(const std::string& type, const std::string& sdp) override
        {
            candidates.clear();
            const auto found =
                std::ranges::find_if(wires.living, [&](const Wire* wire) { return std::to_string(wire->id()) == sdp; });
            if (found == wires.living.end())
                return false;
            other = *found;
            if (type == "offer")
                described.emit("answer", std::to_string(id()));
            else if (!wires.is_cut) {
                set_state(CONNECTED);
                other->other = this;
                other->set_state(CONNECTED);
            }
            return true;
        }
        void add_candidate(const Candidate& candidate) override { candidates += candidate.line + " "; }
        bool send(Channel channel, std::string packet) override
        {
            // `sent` records the packet even if there is no other end to receive it.
            sent.emplace_back(channel, packet);
            if (other)
                other->arriving.emplace_back(channel, std::move(packet));
            return true;
        }
        void set_state(State state)
        {
            _state = state;
            // Set before the signal, so that handlers see channels that match the new state.
            _has_channels = state == CONNECTED;
            state_changed.emit();
        }

        Wires& wires;
        Wire* other = nullptr;
        std::deque<std::pair<Channel, std::string>> arriving, sent;
        std::string candidates;
    };
    std::unique_ptr<PeerConnection> make(const Json& ice_servers) override
    {
        servers = ice_servers;
        return std::make_unique<Wire>(*this);
    }

    static inline std::vector<Wire*> living; ///< of all games
    static inline bool is_cut = false; ///< if true, no connection works
    int count = 0; ///< number of connections that this game has created
    Json servers; ///< of the last connection
};
