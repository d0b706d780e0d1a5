#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace brix2 {

// Sound effects by file name, loaded on first use. Without a sound device it carries on in silence.
class TSoundMachine {
public:
    TSoundMachine();
    virtual ~TSoundMachine();

    int OpenAudio();
    void CloseAudio();
    void SetAudioPath(const std::string& path);

    int LoadSoundEffect(const std::string& file, int loops, bool multiChannelPlay);
    // loops -1 takes the effect's own count.
    int PlaySound(const std::string& file, int loops = -1);
    // Plays the file that userData names, else the one that the action data names: both a `const char*` or 0.
    void ActionPlay(const std::string& actionName, intptr_t actionData, intptr_t userData);
    // From now on the action plays that file.
    void BindSound(const std::string& actionName, const std::string& file);

    bool Muted = false;

private:
    struct Sounds;
    std::unique_ptr<Sounds> sounds;
};

}  // namespace brix2
