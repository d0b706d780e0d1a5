#include "framework/sound_machine.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <cstdio>
#include <mutex>
#include <set>
#include <unordered_map>

#include "framework/application.h"

namespace brix2 {
namespace {

constexpr int FREQUENCY = 22050;
constexpr int STEREO = 2;
constexpr int CHUNK_BYTES = 512;

struct FreeChunk {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
};

struct TSoundEffect {
    std::unique_ptr<Mix_Chunk, FreeChunk> chunk;  // null: the file can't be loaded, and is not tried again
    int loops = 0;
    bool multiChannelPlay = false;
    int channel = -1;

    bool IsPlaying() const {
        return channel >= 0 && Mix_Playing(channel) && Mix_GetChunk(channel) == chunk.get();
    }
};

}  // namespace

struct TSoundMachine::Sounds {
    std::mutex mutex;
    bool open = false;
    std::string path;
    std::unordered_map<std::string, TSoundEffect> effects;
    std::set<std::string> boundFiles;  // their characters are the user data of action handlers

    TSoundEffect& Load(const std::string& file, int loops, bool multiChannelPlay);
};

TSoundEffect& TSoundMachine::Sounds::Load(const std::string& file, int loops, bool multiChannelPlay) {
    TSoundEffect& effect = effects[file];
    if (effect.channel >= 0) Mix_HaltChannel(effect.channel);
    const std::string below = path + file;
    effect.chunk.reset(Mix_LoadWAV(file.c_str()));
    if (!effect.chunk) effect.chunk.reset(Mix_LoadWAV(below.c_str()));
    if (!effect.chunk) std::printf("Can not load %s(tried also %s).\n", file.c_str(), below.c_str());
    effect.loops = loops;
    effect.multiChannelPlay = multiChannelPlay;
    effect.channel = -1;
    return effect;
}

TSoundMachine::TSoundMachine() : sounds(std::make_unique<Sounds>()) {}

TSoundMachine::~TSoundMachine() {
    CloseAudio();
}

int TSoundMachine::OpenAudio() {
    std::lock_guard<std::mutex> lock(sounds->mutex);
    if (sounds->open) return 0;
    if (Mix_OpenAudio(FREQUENCY, AUDIO_S16SYS, STEREO, CHUNK_BYTES) != 0) {
        std::printf("Can not open audio: %s\n", Mix_GetError());
        return -1;
    }
    sounds->open = true;
    return 0;
}

void TSoundMachine::CloseAudio() {
    std::lock_guard<std::mutex> lock(sounds->mutex);
    if (!sounds->open) return;
    Mix_HaltChannel(-1);
    sounds->effects.clear();
    Mix_CloseAudio();
    sounds->open = false;
}

void TSoundMachine::SetAudioPath(const std::string& path) {
    std::lock_guard<std::mutex> lock(sounds->mutex);
    sounds->path = path;
}

int TSoundMachine::LoadSoundEffect(const std::string& file, int loops, bool multiChannelPlay) {
    std::lock_guard<std::mutex> lock(sounds->mutex);
    if (!sounds->open || file.empty()) return -1;
    return sounds->Load(file, loops, multiChannelPlay).chunk ? 0 : -1;
}

int TSoundMachine::PlaySound(const std::string& file, int loops) {
    std::lock_guard<std::mutex> lock(sounds->mutex);
    if (Muted || !sounds->open || file.empty()) return 0;
    const auto known = sounds->effects.find(file);
    TSoundEffect& effect = known != sounds->effects.end() ? known->second : sounds->Load(file, 0, true);
    if (!effect.chunk) return -1;
    if (!effect.multiChannelPlay && effect.IsPlaying()) return 0;
    effect.channel = Mix_PlayChannel(-1, effect.chunk.get(), loops == -1 ? effect.loops : loops);
    return effect.channel < 0 ? -1 : 0;
}

void TSoundMachine::ActionPlay(const std::string&, intptr_t actionData, intptr_t userData) {
    const char* file = reinterpret_cast<const char*>(userData ? userData : actionData);
    if (file) PlaySound(file, -1);
}

void TSoundMachine::BindSound(const std::string& actionName, const std::string& file) {
    if (!pApp) return;
    const char* name = sounds->boundFiles.insert(file).first->c_str();
    pApp->AddActionListener(actionName, static_cast<TSoundMachine*>(this), &TSoundMachine::ActionPlay,
                            reinterpret_cast<intptr_t>(name));
}

}  // namespace brix2
