#pragma once
#include <memory>

class Tree;
class VoiceTransport;

void open_voice(Tree& tree);
/// Carried by something else than the device's network.
void open_voice(Tree& tree, std::unique_ptr<VoiceTransport> transport);
