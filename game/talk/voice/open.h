#pragma once
#include <memory>

class Tree;
class VoiceTransport;

void open_voice(Tree& tree);
/// Uses this transport instead of the device's network.
void open_voice(Tree& tree, std::unique_ptr<VoiceTransport> transport);
