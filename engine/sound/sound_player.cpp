/*
 * Holds at most one voice of the mixer for a player: starting a sound releases the one before.
 * Each update of the mixer checks whether the sound is over.
 */
#include "engine/sound/sound_player.h"
#include "engine/scene/tree.h"

void SoundPlayer::play(std::shared_ptr<const Sound> sound, double pitch)
{
    // Null is ignored, and a sound that is already playing goes on.
    if (sound)
        _begin({.sound = std::move(sound), .pitch = pitch});
}

void SoundPlayer::play(std::shared_ptr<SoundStream> stream, double pitch)
{
    if (stream)
        _begin({.stream = std::move(stream), .pitch = pitch});
}

void SoundPlayer::_begin(Voice::Part part)
{
    stop();
    _mixer = find_service<Mixer>();
    if (!_mixer)
        return;
    part.bus = _mixer->_mix.bus(_bus);
    part.level = level_factor(_volume);
    part.halts_when_silent = _halts_when_silent;
    // Null if all voices are taken; the sound is then not played.
    _voice = _mixer->_begin(std::move(part));
    _mixer->_updated.connect(this, &SoundPlayer::_update);
}

void SoundPlayer::stop()
{
    if (Voice* voice = _playing()) {
        voice->release();
        _mixer->_changed();
    }
    _voice = nullptr;
}

void SoundPlayer::follow_time()
{
    if (_playing())
        _mixer->_let_time_pass();
}

void SoundPlayer::set_volume(double decibels, double seconds)
{
    _volume = decibels;
    if (Voice* voice = _playing()) {
        // The time before this call must pass first, or it would count towards the new fade.
        _mixer->_let_time_pass();
        voice->fade_to(level_factor(decibels), seconds);
        _mixer->_changed();
    }
}

void SoundPlayer::_update()
{
    if (Voice* voice = _playing(); voice && voice->is_over()) {
        voice->release();
        // Cleared before the signal, so that a listener can start the next sound at once without
        // losing its voice.
        _voice = nullptr;
        finished.emit();
    }
}
