#include "framework/sound_machine.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include "tests/framework/test_application.h"

namespace {

// One second of silence: 22050 Hz, 16 bits, mono.
void WriteSilence(const std::string& file) {
    constexpr uint32_t BYTES = 44100;
    const uint32_t header[] = {0x46464952, BYTES + 36, 0x45564157, 0x20746D66, 16,   0x00010001,
                               22050,      44100,      0x00100002, 0x61746164, BYTES};
    std::ofstream stream(file, std::ios::binary);
    stream.write(reinterpret_cast<const char*>(header), sizeof header);
    stream << std::string(BYTES, '\0');
}

TEST(Sounds, PlayOnTheirActionsAndOnlySomeNotTwiceAtOnce) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    TemporaryFolder folder;
    WriteSilence(folder.Path("ball.wav"));
    WriteSilence(folder.Path("coin.wav"));
    TestApplication application;
    EXPECT_EQ(application.PlaySound("ball.wav"), 0) << "without audio there is silence";
    ASSERT_EQ(application.OpenAudio(), 0);
    application.SetAudioPath(folder.Path(""));
    EXPECT_EQ(application.LoadSoundEffect("coin.wav", 0, false), 0);
    application.BindSound("BallRuns", "ball.wav");

    application.Muted = true;
    application.GenerateAction("BallRuns");
    application.Poll();
    EXPECT_EQ(Mix_Playing(-1), 0);

    application.Muted = false;
    const struct {
        const char* file;
        int playing;
    } cases[] = {{"ball.wav", 2}, {"ball.wav", 3},    {"coin.wav", 4},
                 {"coin.wav", 4}, {"missing.wav", 4}, {"", 4}};
    application.GenerateAction("BallRuns");
    application.Poll();
    for (const auto& sound : cases) {
        application.PlaySound(sound.file);
        EXPECT_EQ(Mix_Playing(-1), sound.playing) << sound.file;
    }
    application.CloseAudio();
    SDL_Quit();
}

}  // namespace
