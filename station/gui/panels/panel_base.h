#pragma once

#include <memory>
#include <string>
#include <vector>

#include "station/gui/drawing/sdl_true_type_font.h"
#include "station/gui/widgets/style_button2.h"
#include "station/gui/widgets/style_comfirm_button2.h"
#include "station/gui/widgets/style_container.h"
#include "station/gui/widgets/style_label.h"
#include "station/gui/widgets/style_radio_button.h"

class TAdminKeySystem;
class TBets;
class TCounterSystem;
class TDBPilot;
class TGameClient;
class TGameDBSrv;
class TGameSA;
class THumanInputDevices;
class TJackpotClient;
class TLangMessages;
class TMoneyAcceptor;
class TSystemDevices;

// A button's looks; an empty one has no picture.
struct TPanelButtonImages {
    TPicture normal;
    TPicture high;
    TPicture down;
    TPicture disabled;
};

// From the files NAME + N, H, P and D + ".png".
TPanelButtonImages LoadButtonImages(const std::string& name, int width, int height);

// A value with its id and the button that shows it, as keypads have them.
struct TValueDesc {
    TValueDesc(int id, int value, const std::string& caption, gcn::Button* button);
    void setCaption(const std::string& text);

    int id;
    int value;
    std::string caption;
    gcn::Button* button;  // may be null
};

// Every screen of the station. It starts hidden and opens only by Show(). Its buttons and the cabinet's keys
// all end in action(), by their event ids.
class TPanelBase : public TStyleContainer {
public:
    TPanelBase(gcn::Container* parent, int x, int y, int width, int height);
    ~TPanelBase() override;

    virtual int Show();
    virtual int Hide();
    virtual int OnShow() { return 0; }  // before the panel is to be seen
    virtual int AfterShow() { return 0; }
    virtual int OnHide() { return 0; }  // also when it was hidden
    void setVisible(bool visible) override;

    TStyleLabel* AddLabel(const std::string& caption, int x, int y, int width, int height,
                          const gcn::Color& color);

    // Places in the panel; the images may be null. The second line names the cabinet's key and shows only
    // where there are keys.
    virtual TStyleButton2* AddButton(const std::string& id, const std::string& caption, int x, int y,
                                     int width, int height, const TPanelButtonImages* images,
                                     const std::string& line2, const gcn::Color& color);
    virtual TStyleComfirmButton2* AddComfirmButton(const std::string& id, const std::string& caption, int x,
                                                   int y, int width, int height,
                                                   const TPanelButtonImages* images, const std::string& line2,
                                                   const gcn::Color& color);
    virtual TStyleRadioButton* AddRadioButton(const std::string& id, const std::string& caption,
                                              const std::string& group, int x, int y, int width, int height,
                                              const TPanelButtonImages* images, const gcn::Color& color);

    // Places on the screen: the looks are cut there out of the pictures of the whole screen. The font may be
    // null, (dx, dy) moves the caption.
    virtual TStyleButton2* AddButton(const std::string& id, const std::string& caption, int x, int y,
                                     int width, int height, const std::string& line2,
                                     gcn::SDLTrueTypeFont* font, int dx, int dy, const gcn::Color& color);
    virtual TStyleButton2* AddButtonFromTrack(const std::string& id, const std::string& caption, int x, int y,
                                              int width, int height, const std::string& line2,
                                              gcn::SDLTrueTypeFont* font, int dx, int dy,
                                              const gcn::Color& color);
    virtual TStyleComfirmButton2* AddComfirmButton(const std::string& id, const std::string& caption, int x,
                                                   int y, int width, int height, const std::string& line2,
                                                   gcn::SDLTrueTypeFont* font, int dx, int dy,
                                                   const gcn::Color& color);
    virtual TStyleRadioButton* AddRadioButton(const std::string& id, const std::string& caption,
                                              const std::string& group, int x, int y, int width, int height,
                                              gcn::SDLTrueTypeFont* font, int dx, int dy,
                                              const gcn::Color& color);
    virtual TStyleRadioButton* AddRadioButtonFromTrack(const std::string& id, const std::string& caption,
                                                       const std::string& group, int x, int y, int width,
                                                       int height, gcn::SDLTrueTypeFont* font, int dx, int dy,
                                                       const gcn::Color& color);
    // With the given normal and pressed look.
    virtual TStyleRadioButton* AddRadioButtonCustom(const std::string& id, const std::string& caption,
                                                    const std::string& group, int x, int y, int width,
                                                    int height, const TPanelButtonImages* images,
                                                    gcn::SDLTrueTypeFont* font, int dx, int dy,
                                                    const gcn::Color& color);
    virtual TPicture SubImage(SDL_Surface* surface, int x, int y, int width, int height);

    int AddValue(int id, int value, const std::string& caption, gcn::Button* button);
    int GetValue(int id) const;  // 0 for an id that was never added
    void SetValue(int id, int value);
    void SetValueCaption(int id, const std::string& caption);

    void TakeFocus();
    gcn::Widget* GetCurrentFocusedWidget();  // inside this panel, else null

    // The station's modules, found by the first panel; null for a module that the station doesn't have.
    inline static TLangMessages* pLangMessages = nullptr;
    inline static TAdminKeySystem* pAdminKeySystem = nullptr;
    inline static TGameClient* pClient = nullptr;
    inline static TGameSA* pGameSA = nullptr;
    inline static TJackpotClient* pJackpotClient = nullptr;
    inline static TDBPilot* DBPilot = nullptr;
    inline static TGameDBSrv* pDBSrv = nullptr;
    inline static TCounterSystem* pCounterSys = nullptr;
    inline static TSystemDevices* pSystemDevices = nullptr;
    inline static TMoneyAcceptor* pMoneyAcceptor = nullptr;
    inline static THumanInputDevices* pHID = nullptr;
    inline static TBets* pBets = nullptr;

    inline static std::string ImageDir;  // ends with "/"
    inline static std::string Currency;
    inline static int InstanceCount = 0;

    // The whole screen in its three looks, for the table and for the racetrack. The GUI host's.
    inline static TPicture pimgNormal;
    inline static TPicture pimgHover;
    inline static TPicture pimgDisable;
    inline static TPicture pimgNormalTrack;
    inline static TPicture pimgHoverTrack;
    inline static TPicture pimgDisableTrack;

    inline static const TPanelButtonImages* pPanelButtons = nullptr;         // 80 x 54
    inline static const TPanelButtonImages* pPanelBigButtons = nullptr;      // 140 x 54
    inline static const TPanelButtonImages* pPlayerSelectButtons = nullptr;  // 148 x 80

protected:
    gcn::Widget*
        pFocusWidget;    // gets the focus when the panel opens; null or not focusable: the panel itself
    bool Modal = false;  // while it is open, the betting board gets no touches

private:
    template <class Button>
    Button* Place(Button* button, const std::string& id, int x, int y, int width, int height,
                  const TPanelButtonImages* images);
    TPanelButtonImages Cut(const TPicture& normal, const TPicture& hover, const TPicture& disabled, int x,
                           int y, int width, int height);

    std::vector<TValueDesc> Values;
};
