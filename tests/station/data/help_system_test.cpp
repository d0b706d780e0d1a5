#include "station/data/overlays/help_system.h"

#include <gtest/gtest.h>

#include "station/data/lang_messages.h"
#include "tests/framework/test_application.h"
#include "tests/station/data/trial_screen.h"

namespace {

constexpr int KEY = 0x20001;

class HelpPages : public testing::Test {
protected:
    HelpPages() : screen(application) {
        application.Muted = true;
        application.SetParam("ImageDir", folder.Path(""));
        texts = new TLangMessages;
        texts->Init(&application, "LangMessages1", nullptr);
        texts->CurrentLangID = 2;
        help = new THelpSystem;
        EXPECT_EQ(help->Init(&application, "Help1", brix2::LOAD_NOW), 0);
    }
    ~HelpPages() override {
        while (!application.Modules().empty()) application.Modules().back()->Destroy();
    }

    // Each page one level of red more.
    void Draw(const std::string& name, int pages, int firstRed) {
        SDL_Surface* picture = SDL_CreateRGBSurface(SDL_SWSURFACE, SCREEN_WIDTH, pages * SCREEN_HEIGHT, 24,
                                                    0xFF, 0xFF00, 0xFF0000, 0);
        for (int i = 0; i < pages; ++i) {
            SDL_Rect page{0, static_cast<Sint16>(i * SCREEN_HEIGHT), SCREEN_WIDTH, SCREEN_HEIGHT};
            SDL_FillRect(picture, &page,
                         SDL_MapRGB(picture->format, static_cast<Uint8>(firstRed + 8 * i), 0, 0));
        }
        SDL_SaveBMP(picture, folder.Path(name).c_str());
        SDL_FreeSurface(picture);
    }
    void Show() {
        application.GenerateAction("ShowHelp");
        Frame(0);
    }
    void Frame(uint32_t milliseconds) {
        screen.Pass(milliseconds);
        application.ProcessActions();
        help->Poll();
    }
    int ShownRed() {
        Uint8 red = 0, green = 0, blue = 0;
        const SDL_Surface* surface = help->GetSurface();
        if (!surface) return -1;
        SDL_GetRGB(*static_cast<Uint16*>(surface->pixels), surface->format, &red, &green, &blue);
        return red & ~7;
    }
    int Send(SDL_Event event) { return help->Ioctl(1, reinterpret_cast<intptr_t>(&event)); }
    int Touch(int x, int y) {
        SDL_Event event{};
        event.type = SDL_MOUSEBUTTONUP;
        event.button.x = static_cast<Uint16>(x);
        event.button.y = static_cast<Uint16>(y);
        return Send(event);
    }
    int UserEvent(int code, intptr_t data1, intptr_t data2) {
        SDL_Event event{};
        event.type = SDL_USEREVENT;
        event.user.code = code;
        event.user.data1 = reinterpret_cast<void*>(data1);
        event.user.data2 = reinterpret_cast<void*>(data2);
        return Send(event);
    }

    TestApplication application;
    TrialScreen screen;
    TemporaryFolder folder;
    TLangMessages* texts;
    THelpSystem* help;
};

}  // namespace

TEST_F(HelpPages, TurnByThemselvesUntilThePlayerDoesIt) {
    Draw("Help2.bmp", 3, 80);
    EXPECT_EQ(Touch(700, 950), 0);
    Show();
    EXPECT_EQ(ShownRed(), 80);
    for (int red : {88, 96, 80}) {
        Frame(10100);
        EXPECT_EQ(ShownRed(), red);
    }
    EXPECT_EQ(Touch(404, 994), 1);  // there is no page before the first one
    EXPECT_EQ(ShownRed(), 80);
    EXPECT_EQ(Touch(682, 904), 1);
    EXPECT_EQ(ShownRed(), 88);
    EXPECT_EQ(Touch(300, 300), 1);
    Frame(60000);
    EXPECT_EQ(ShownRed(), 88);
    EXPECT_EQ(UserEvent(KEY, 11, 8), 1);
    EXPECT_EQ(ShownRed(), 88);
    EXPECT_EQ(UserEvent(KEY, 11, 7), 1);
    EXPECT_EQ(UserEvent(KEY, 214, 214), 1);
    EXPECT_EQ(ShownRed(), 96);
    EXPECT_EQ(UserEvent(0x40001, 0, 0), 0);  // a bill
    EXPECT_EQ(Touch(1072, 908), 1);
    EXPECT_FALSE(help->Visible);
    Show();
    EXPECT_EQ(ShownRed(), 80);
}

TEST_F(HelpPages, AreThoseOfTheLanguageAndTheWheel) {
    Draw("Help11.bmp", 1, 80);
    Show();
    EXPECT_EQ(ShownRed(), 80);
    application.GenerateAction("OnAdminKeyIn");
    Frame(0);
    EXPECT_FALSE(help->Visible);

    application.SetParam("IS_DOUBLE_ZERO", 1);
    texts->CurrentLangID = 3;
    Draw("Help3.bmp", 1, 160);
    Draw("00_Help_3.bmp", 1, 240);
    Draw("00_Help_4.bmp", 1, 160);
    Show();
    EXPECT_EQ(ShownRed(), 240);
    EXPECT_EQ(help->LoadLangScreen(4), 0);
    EXPECT_EQ(help->MyShow(4), 0);
    EXPECT_EQ(ShownRed(), 160) << "the first page of another language";
}

TEST_F(HelpPages, GiveWayToWhatTheScreenHasToTell) {
    Draw("Help2.bmp", 1, 80);
    for (const char* action :
         {"OnClientLock", "SAEnterErrorGameError", "OnScreenSaverShow", "ClientBetsTooLate"}) {
        Show();
        EXPECT_TRUE(help->Visible);
        application.GenerateAction(action);
        Frame(0);
        EXPECT_FALSE(help->Visible) << action;
    }
}

TEST_F(HelpPages, ThatNobodyHasMadeCoverNothing) {
    Show();
    EXPECT_FALSE(help->Visible);
}
