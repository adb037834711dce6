#pragma once
#include "engine/scene/tree.h"
#include "engine/ui/draw/painter.h"

class Device;
class Interface;
class RenderTarget;
struct Options;

/// Opens every room that this program is built of; written by the build.
void open_modules(Tree& tree);

/// The running game on its device: opens all rooms and puts together what the player sees.
class Program {
public:
    /// The device must outlive the program.
    Program(Device& device, const Options& options);
    ~Program();

    Tree& tree() { return _tree; }
    /// Opens the first scene, the home screen when empty; false when there is none of that name.
    bool open(const std::string& scene);
    /// Draws the present frame into `target`; to the window without one.
    void draw(RenderTarget* target = nullptr);

private:
    Device& _device;
    Tree _tree;
    Interface* _interface = nullptr;
    Painter _painter;
};
