#include <filesystem>
#include <random>

#include "station/data/lang_messages.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/widgets/style_button2.h"
#include "station/gui/widgets/style_label.h"
#include "tests/station/gui/trial_window.h"

namespace {

class Drawing : public testing::Test {
protected:
    TStyleLabel* Label(const std::string& text, int x, int y, int width, int height) {
        auto* label = new TStyleLabel(text, 0xFFFFFF);
        label->setSize(width, height);
        window.panel->add(label, x, y);
        return label;
    }

    std::string WholeScreen() const {
        return {static_cast<const char*>(window.screen->pixels),
                static_cast<size_t>(window.screen->h * window.screen->pitch)};
    }

    TTrialWindow window;
};

}  // namespace

TEST_F(Drawing, OnlyWhatChangedIsPainted) {
    TStyleLabel* label = Label("Credit", 100, 200, 300, 30);
    window.Frame();
    window.Frame();
    EXPECT_TRUE(window.painted.empty());

    label->setCaption("Credits");
    window.Frame();
    ASSERT_EQ(window.painted.size(), 1u);
    const SDL_Rect painted = window.painted[0];
    EXPECT_TRUE(painted.x >= 100 && painted.y >= 200 && painted.x + painted.w <= 400 &&
                painted.y + painted.h <= 230);

    label->setCaption("Credits");
    window.Frame();
    EXPECT_TRUE(window.painted.empty());
}

TEST_F(Drawing, ATextTooWideForItsPlaceIsWrittenSmaller) {
    TStyleLabel* label = Label("888888888888", 100, 200, 80, 30);
    label->setAlignment(gcn::Graphics::CENTER);
    auto* button = new TStyleButton2("888888888888", 0xFFFFFF);
    button->setSize(80, 30);
    window.panel->add(button, 300, 200);
    window.Frame();
    for (const gcn::Widget* widget : {static_cast<gcn::Widget*>(label), static_cast<gcn::Widget*>(button)}) {
        const std::vector<int> look = window.Look(*widget);
        EXPECT_NE(std::count(look.begin(), look.end(), look[0]), 80 * 30);
        for (size_t y = 0; y < 30; ++y) EXPECT_TRUE(look[80 * y] == look[0] && look[80 * y + 79] == look[0]);
    }
}

TEST_F(Drawing, ASurfaceThatWasPaintedOnIsCopiedWhereItChanged) {
    TPicture board = Colored(0x00FF00, 200, 200);
    window.panel->SetBackGroundImage(board, 300, 400);
    window.Frame();
    EXPECT_TRUE(window.Shows(0x00FF00, 310, 410));

    SDL_Rect chip{10, 20, 5, 5};
    SDL_Surface* surface = SurfaceOf(board.get());
    SDL_FillRect(surface, &chip, SDL_MapRGB(surface->format, 0xFF, 0, 0));
    window.graphics.SurfaceChanged(SurfaceOf(board.get()), chip);
    window.Frame();
    ASSERT_EQ(window.painted.size(), 1u);
    EXPECT_TRUE(window.Shows(0xFF0000, 312, 422));
    EXPECT_EQ(window.painted[0].w, 5);
}

// Whatever changes, in whatever order it lies: the screen is the one that a whole new drawing gives.
TEST_F(Drawing, ManyChangesLeaveNothingOldOnTheScreen) {
    std::mt19937 random(1);
    const auto upTo = [&random](int limit) {
        return static_cast<int>(random() % static_cast<unsigned>(limit));
    };
    const TPicture pictures[] = {Colored(0x98231F, 90, 60), Colored(0x0F5638, 90, 60)};
    std::vector<TStyleButton2*> buttons;
    for (int i = 0; i < 30; ++i) {
        auto* button = new TStyleButton2(std::to_string(i), 0xFFFFFF);
        button->setSize(90, 60);
        button->setNormalImage(pictures[i % 2]);
        window.panel->add(button, upTo(400), upTo(300));
        buttons.push_back(button);
    }
    for (int round = 0; round < 200; ++round) {
        TStyleButton2* button = buttons[static_cast<size_t>(upTo(30))];
        switch (upTo(5)) {
            case 0:
                button->setPosition(upTo(400), upTo(300));
                break;
            case 1:
                button->setVisible(!button->isVisible());
                break;
            case 2:
                button->requestMoveToTop();
                break;
            case 3:
                button->setNormalImage(Colored(upTo(0xFFFFFF), 90, 60));
                break;
            case 4:
                button->setCaption(std::to_string(upTo(1000)));
                break;
        }
        window.Frame();
        const std::string partly = WholeScreen();
        window.graphics.RedrawAll();
        window.Frame();
        ASSERT_TRUE(partly == WholeScreen()) << "round " << round;
    }
}

// A widget that throws costs its frame, not the ones after it.
TEST_F(Drawing, GoesOnAfterAFrameThatFailed) {
    TStyleLabel* label = Label("Credit", 100, 200, 300, 30);
    label->setVerticalAlignment(2);
    EXPECT_THROW(window.gui.draw(), gcn::Exception);
    label->setVerticalAlignment(VERTICAL_TOP);
    label->setBackgroundColor(0x00FF00);
    window.Frame();
    EXPECT_TRUE(window.Shows(0x00FF00, *label));
}

TEST_F(Drawing, AlignsTextsWithinTheirLabel) {
    const struct {
        gcn::Graphics::Alignment horizontal;
        unsigned vertical;
        int left, top;  // of the text's box, whose height is the font's
    } cases[] = {
        {gcn::Graphics::LEFT, VERTICAL_TOP, 0, 0},
        {gcn::Graphics::CENTER, VERTICAL_CENTER, 1, 1},
        {gcn::Graphics::RIGHT, VERTICAL_BOTTOM, 2, 2},
    };
    TStyleLabel* label = Label("HHHH", 100, 200, 300, 100);
    const int textWidth = label->getFont()->getWidth("HHHH");
    const int textHeight = label->getFont()->getHeight();
    for (const auto& one : cases) {
        label->setAlignment(one.horizontal);
        label->setVerticalAlignment(one.vertical);
        window.graphics.RedrawAll();
        window.Frame();
        int left = 300, top = 100;
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 300; ++x)
                if (window.Shows(0xFFFFFF, 100 + x, 200 + y))
                    left = std::min(left, x), top = std::min(top, y);
        EXPECT_NEAR(left, one.left * (300 - textWidth) / 2, 3);
        EXPECT_NEAR(top, one.top * (100 - textHeight) / 2 + textHeight / 4, 3);
    }
}

TEST_F(Drawing, ACaptionComesFromTheLanguageTables) {
    TemporaryFolder folder;
    std::filesystem::create_directories(folder.Path("TextImages/11"));
    SDL_SaveBMP(SurfaceOf(Colored(0xFF0000, 50, 20).get()), folder.Path("TextImages/11/27.png").c_str());
    window.application.SetParam("ImageDir", folder.Path(""));
    TLangMessages messages;
    messages.Init(&window.application, "LangMessages1", nullptr);
    messages.AddDescriptor(DEFAULT_LANGUAGE, "English");
    messages.GetDescriptor(DEFAULT_LANGUAGE)->AddLangMessage(25, 0, "Begin");
    messages.CurrentLangID = DEFAULT_LANGUAGE;

    auto* button = new TStyleButton2("", 0xFFFFFF);
    button->setSize(100, 50);
    button->setNormalImage(Colored(0x00FF00, 100, 50));
    window.panel->add(button, 100, 100);
    TStyleLabel* label = Label("", 300, 100, 100, 50);
    label->upperCase = true;
    const struct {
        int id;
        const char *button, *label;
    } cases[] = {{0, "Start", "START"}, {25, "Begin", "BEGIN"}, {26, "Start", "START"}, {-1, "", ""}};
    for (const auto& one : cases) {
        button->setCaption("Start", one.id);
        label->setCaption("Start", one.id);
        EXPECT_EQ(button->getCaption(), one.button) << one.id;
        EXPECT_EQ(label->getCaption(), one.label) << one.id;
    }
    button->setCaption("Start", 27);
    label->setCaption("Start", 27);
    window.Frame();
    EXPECT_TRUE(window.Shows(0xFF0000, *button) && window.Shows(0xFF0000, *label)) << "a picture of the text";
    window.application.RemoveModule(&messages);
}

TEST_F(Drawing, AMissingPictureOrFontIsReplacedAndSaidOnce) {
    const TemporaryFolder folder;
    const std::string log = folder.Path("missing.log");
    window.application.TLogManager::Init(log, false);
    for (int i = 0; i < 2; ++i) {
        window.panel->SetBackGroundImage(LoadPicture("no such picture.png", 100, 50), 500, 500);
        TStyleLabel* label = Label("Ünicode", 100, 200 + 50 * i, 300, 40);
        label->setFont(new gcn::SDLTrueTypeFont("/no such font.ttf", 20));
        window.Frame();
        EXPECT_NE(window.Pixel(510, 510), window.Pixel(700, 510));
        EXPECT_GT(label->getFont()->getWidth("Credit"), 30);
        const std::vector<int> text = window.Look(*label);
        EXPECT_GT(text.size() - std::count(text.begin(), text.end(), text[0]), 200u) << "letters to read";
        gcn::Font* font = label->getFont();
        delete label;
        delete font;
    }
    window.application.TLogManager::Destroy();
    const std::string lines = TemporaryFolder::Content(log);
    for (const std::string name : {"no such picture.png, a plain", "no such font.ttf, a plain"}) {
        EXPECT_NE(lines.find(name), std::string::npos) << name;
        EXPECT_EQ(lines.find(name), lines.rfind(name)) << name;
    }
}

TEST_F(Drawing, ATextTakesTheColourAndTurnOfEachDrawing) {
    TStyleLabel* label = Label("HH", 100, 200, 60, 60);
    window.Frame();
    const std::vector<int> white = window.Look(*label);
    label->setForegroundColor(0xFF0000);
    window.Frame();
    EXPECT_NE(window.Look(*label), white);
    label->setForegroundColor(0xFFFFFF);
    auto* font = dynamic_cast<gcn::SDLTrueTypeFont*>(label->getFont());
    font->setRotation(90);
    window.Frame();
    EXPECT_NE(window.Look(*label), white);
    font->setRotation(-90);
    window.Frame();
    EXPECT_EQ(window.Look(*label), white) << "only angles above 0 turn";
    EXPECT_NO_THROW(font->drawString(nullptr, "", 0, 0));
    EXPECT_THROW(font->drawString(nullptr, "x", 0, 0), gcn::Exception);
}

// Also in a label that is no higher than its line.
TEST_F(Drawing, CapitalLettersKeepTheirAccents) {
    TStyleLabel* label = Label("", 100, 200, 60, 60);
    const auto highestPixel = [&](const char* text) {
        label->setCaption(text);
        window.Frame();
        const int background = window.Pixel(label->getX(), 150);
        for (int y = 150; y < 300; ++y)
            for (int x = label->getX(); x < label->getX() + label->getWidth(); ++x)
                if (window.Pixel(x, y) != background) return y;
        return 300;
    };
    for (const char* file : {"AppFont.ttf", "AppFontBold.ttf", "GameStatusFont.ttf", "AppFontSlim.ttf"}) {
        for (const int size : {8, 9, 10, 11, 12, 13, 14, 18, 30}) {
            TTF_Font* font =
                TTF_OpenFont((BUILD_DIR "/artwork/OEM_SKIN2/" + std::string(file)).c_str(), size);
            ASSERT_TRUE(font);
            const auto height = [font](Uint16 letter) {
                int top = 0;
                TTF_GlyphMetrics(font, letter, nullptr, nullptr, nullptr, &top, nullptr);
                return top;
            };
            label->setFont(LoadFont(file, size));
            for (const int labelHeight : {60, size + 1}) {
                SCOPED_TRACE(testing::Message() << file << " " << size << " in " << labelHeight);
                label->setHeight(labelHeight);
                const int plain = highestPixel("S");
                for (const auto& [text, letter] : {std::pair{"Š", u'Š'}, {"Ž", u'Ž'}, {"Ü", u'Ü'}})
                    EXPECT_GE(plain - highestPixel(text),
                              height(letter) - height(u'S') - 1)  // one may be faint
                        << text;
            }
            TTF_CloseFont(font);
        }
    }
}

TEST_F(Drawing, EverLongerTextsInEverSmallerFontsHoldNoMoreFiles) {
    const auto openFiles = [] {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    gcn::SDLTrueTypeFont* font = LoadFont("AppFont.ttf", 40);
    const auto before = openFiles();
    EXPECT_LT(FittingFont(font, "1,000,000.00", 80, 8)->getHeight(), font->getHeight() / 2);
    EXPECT_EQ(openFiles(), before);
}
