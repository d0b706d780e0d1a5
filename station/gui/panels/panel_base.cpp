#include "station/gui/panels/panel_base.h"

#include <algorithm>
#include <cstdio>

#include "framework/action_names.h"
#include "framework/app_gui_module.h"
#include "framework/application.h"
#include "station/data/db_pilot.h"
#include "station/data/game_db_srv.h"
#include "station/data/jackpot_client.h"
#include "station/data/lang_messages.h"
#include "station/devices/human_input_devices.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/system_devices.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"
#include "station/game/keys/admin_key_system.h"
#include "station/game/round/game_sa.h"
#include "station/gui/drawing/screen_area.h"

using brix2::pApp;

namespace {

// One copy for all panels; buttons keep their own share of each picture.
struct TButtonSets {
    TPanelButtonImages small;
    TPanelButtonImages big;
    TPanelButtonImages playerSelect;
};
std::unique_ptr<TButtonSets> buttonSets;

template <class Module>
void Find(Module*& module, const char* name) {
    if (!module) module = pApp->FindModule<Module>(name);
}

template <class Pixel>
bool HasPixel(const SDL_Surface& surface, Uint32 wanted) {
    const auto* row = static_cast<const Uint8*>(surface.pixels);
    for (int y = 0; y < surface.h; ++y, row += surface.pitch) {
        const auto* pixels = reinterpret_cast<const Pixel*>(row);
        if (std::find(pixels, pixels + surface.w, wanted) != pixels + surface.w) return true;
    }
    return false;
}

// A picture without a transparent pixel is copied faster, and hides what lies below it.
void DropUnusedKey(SDL_Surface* surface) {
    const Uint32 key = surface->format->colorkey;
    const int size = surface->format->BytesPerPixel;
    if ((size == 2 && !HasPixel<Uint16>(*surface, key)) || (size == 4 && !HasPixel<Uint32>(*surface, key)))
        SDL_SetColorKey(surface, 0, 0);
}

}  // namespace

TPanelButtonImages LoadButtonImages(const std::string& name, int width, int height) {
    const auto load = [&](const char* look) { return LoadPicture(name + look + ".png", width, height); };
    return {load("N"), load("H"), load("P"), load("D")};
}

TValueDesc::TValueDesc(int id, int value, const std::string& caption, gcn::Button* button)
    : id(id), value(value), button(button) {
    setCaption(caption);
}

void TValueDesc::setCaption(const std::string& text) {
    caption = text;
    if (button) button->setCaption(text);
}

TPanelBase::TPanelBase(gcn::Container* parent, int x, int y, int width, int height)
    : TStyleContainer(parent, x, y, width, height), pFocusWidget(this) {
    Find(pLangMessages, "LangMessages1");
    Find(pAdminKeySystem, "AdminKeySystem1");
    Find(pClient, "GameClient1");
    Find(pGameSA, "GameSA1");
    Find(pJackpotClient, "JackpotClient1");
    Find(DBPilot, "DBPilot1");
    Find(pDBSrv, "GameDBSrv1");
    Find(pCounterSys, "CounterSystem1");
    Find(pSystemDevices, "SystemDevices1");
    Find(pMoneyAcceptor, "MoneyAcceptor1");
    Find(pHID, "HID1");
    Find(pBets, "Bets1");
    if (Currency.empty() && pDBSrv)
        Currency = pDBSrv->GetParamStrForIP(pApp->GetParam("ClientIP")->AsString(), "BILL_CURRENCY");
    if (ImageDir.empty()) ImageDir = pApp->GetParam("ImageDir")->AsString();
    if (!buttonSets) {
        buttonSets.reset(new TButtonSets{LoadButtonImages("smallButton", 80, 54),
                                         LoadButtonImages("bigButton", 140, 54),
                                         LoadButtonImages("PlayerSelectButton", 148, 80)});
        pPanelButtons = &buttonSets->small;
        pPanelBigButtons = &buttonSets->big;
        pPlayerSelectButtons = &buttonSets->playerSelect;
    }
    ++InstanceCount;
    TStyleContainer::setVisible(false);
    setFocusable(true);
    setTabInEnabled(false);
}

// After the last panel the next one starts anew: the modules may be others then.
TPanelBase::~TPanelBase() {
    pApp->RemoveTimedTasks(this);
    pApp->RemoveActionListeners(this);
    if (--InstanceCount > 0) return;
    pLangMessages = nullptr;
    pAdminKeySystem = nullptr;
    pClient = nullptr;
    pGameSA = nullptr;
    pJackpotClient = nullptr;
    DBPilot = nullptr;
    pDBSrv = nullptr;
    pCounterSys = nullptr;
    pSystemDevices = nullptr;
    pMoneyAcceptor = nullptr;
    pHID = nullptr;
    pBets = nullptr;
    Currency.clear();
    ImageDir.clear();
    pPanelButtons = pPanelBigButtons = pPlayerSelectButtons = nullptr;
    buttonSets.reset();
}

int TPanelBase::Show() {
    OnShow();
    if (Modal && !isVisible()) pApp->GenerateAction(Action::requestGUICHAN_MODAL_FOCUS);
    TStyleContainer::setVisible(true);
    requestMoveToTop();
    TakeFocus();
    AfterShow();
    return 0;
}

int TPanelBase::Hide() {
    const bool wasVisible = isVisible();
    if (Modal && wasVisible) pApp->GenerateAction(Action::releaseGUICHAN_MODAL_FOCUS);
    OnHide();
    TStyleContainer::setVisible(false);
    gcn::Widget* const parent = getParent();
    if (!wasVisible || !parent || !parent->_getFocusHandler()) return 0;
    // Behind a modal window no key arrives: the focus would only be lost to whoever types in front.
    if (!parent->_getFocusHandler()->getModalFocused() || parent->isModalFocused()) parent->requestFocus();
    return 0;
}

// The library reports a panel in a hidden parent as hidden, whatever was set.
void TPanelBase::setVisible(bool visible) {
    TStyleContainer::setVisible(visible);
    if (visible && !isVisible()) Show();
}

void TPanelBase::TakeFocus() {
    if (!_getFocusHandler()) return;
    if (!pFocusWidget || pFocusWidget == this || !pFocusWidget->isFocusable()) {
        requestFocus();
        return;
    }
    pFocusWidget->requestFocus();
    pFocusWidget->removeActionListener(this);
    pFocusWidget->addActionListener(this);
    pFocusWidget->removeKeyListener(this);
    pFocusWidget->addKeyListener(this);
}

gcn::Widget* TPanelBase::GetCurrentFocusedWidget() {
    gcn::Widget* const focused = _getFocusHandler() ? _getFocusHandler()->getFocused() : nullptr;
    for (const gcn::Widget* widget = focused; widget; widget = widget->getParent())
        if (widget == this) return focused;
    return nullptr;
}

TStyleLabel* TPanelBase::AddLabel(const std::string& caption, int x, int y, int width, int height,
                                  const gcn::Color& color) {
    auto* label = new TStyleLabel(caption, color);
    label->setSize(width, height + 1);
    add(label, x, y);
    return label;
}

template <class Button>
Button* TPanelBase::Place(Button* button, const std::string& id, int x, int y, int width, int height,
                          const TPanelButtonImages* images) {
    button->addKeyListener(this);
    button->addActionListener(this);
    button->setSize(width, height);
    if (images) {
        button->setNormalImage(images->normal);
        button->setHighImage(images->high);
        button->setDownImage(images->down);
        button->setDisabledImage(images->disabled);
    }
    button->showCaption2 = pHID && pHID->GetKeyboardType() != 0;
    button->setEventId(id);
    add(button, x, y);
    return button;
}

TStyleButton2* TPanelBase::AddButton(const std::string& id, const std::string& caption, int x, int y,
                                     int width, int height, const TPanelButtonImages* images,
                                     const std::string& line2, const gcn::Color& color) {
    auto* button =
        Place(new TStyleButton2(caption, color, "button_press.wav"), id, x, y, width, height, images);
    button->caption2 = line2;
    return button;
}

TStyleComfirmButton2* TPanelBase::AddComfirmButton(const std::string& id, const std::string& caption, int x,
                                                   int y, int width, int height,
                                                   const TPanelButtonImages* images, const std::string& line2,
                                                   const gcn::Color& color) {
    auto* button =
        Place(new TStyleComfirmButton2(caption, color, "button_press.wav"), id, x, y, width, height, images);
    button->caption2 = line2;
    button->armedCaption = "Comfirm?";
    button->doneCaption = "OK!";
    return button;
}

TStyleRadioButton* TPanelBase::AddRadioButton(const std::string& id, const std::string& caption,
                                              const std::string& group, int x, int y, int width, int height,
                                              const TPanelButtonImages* images, const gcn::Color& color) {
    auto* button = Place(new TStyleRadioButton(caption, color), id, x, y, width, height, images);
    button->setGroup(group);
    return button;
}

TPicture TPanelBase::SubImage(SDL_Surface* surface, int x, int y, int width, int height) {
    // In the picture's own format: fewer bits would give the light keys a shade of green.
    SDL_Surface* part = brix2::TAppGuiModule::CreateLayer(surface, width, height, true, 255, 0, 255, 16);
    if (!part) return nullptr;
    SDL_Rect from = TScreenArea{x, y, width, height}.Rect();
    SDL_BlitSurface(surface, &from, part, nullptr);
    DropUnusedKey(part);
    return MakePicture(part);
}

TPanelButtonImages TPanelBase::Cut(const TPicture& normal, const TPicture& hover, const TPicture& disabled,
                                   int x, int y, int width, int height) {
    const auto cut = [&](const TPicture& skin) {
        return SubImage(SurfaceOf(skin.get()), x, y, width, height);
    };
    return {cut(normal), nullptr, cut(hover), cut(disabled)};
}

namespace {

template <class Button>
Button* WithCaption(Button* button, gcn::SDLTrueTypeFont* font, int dx, int dy) {
    button->captionOffsetX = dx;
    button->captionOffsetY = dy;
    if (font) button->setFont(font);
    return button;
}

}  // namespace

TStyleButton2* TPanelBase::AddButton(const std::string& id, const std::string& caption, int x, int y,
                                     int width, int height, const std::string& line2,
                                     gcn::SDLTrueTypeFont* font, int dx, int dy, const gcn::Color& color) {
    const TPanelButtonImages images = Cut(pimgNormal, pimgHover, pimgDisable, x, y, width, height);
    return WithCaption(AddButton(id, caption, x - getX(), y - getY(), width, height, &images, line2, color),
                       font, dx, dy);
}

TStyleButton2* TPanelBase::AddButtonFromTrack(const std::string& id, const std::string& caption, int x, int y,
                                              int width, int height, const std::string& line2,
                                              gcn::SDLTrueTypeFont* font, int dx, int dy,
                                              const gcn::Color& color) {
    const TPanelButtonImages images =
        Cut(pimgNormalTrack, pimgHoverTrack, pimgDisableTrack, x, y, width, height);
    return WithCaption(AddButton(id, caption, x - getX(), y - getY(), width, height, &images, line2, color),
                       font, dx, dy);
}

TStyleComfirmButton2* TPanelBase::AddComfirmButton(const std::string& id, const std::string& caption, int x,
                                                   int y, int width, int height, const std::string& line2,
                                                   gcn::SDLTrueTypeFont* font, int dx, int dy,
                                                   const gcn::Color& color) {
    const TPanelButtonImages images = Cut(pimgNormal, pimgHover, pimgDisable, x, y, width, height);
    return WithCaption(
        AddComfirmButton(id, caption, x - getX(), y - getY(), width, height, &images, line2, color), font, dx,
        dy);
}

TStyleRadioButton* TPanelBase::AddRadioButton(const std::string& id, const std::string& caption,
                                              const std::string& group, int x, int y, int width, int height,
                                              gcn::SDLTrueTypeFont* font, int dx, int dy,
                                              const gcn::Color& color) {
    const TPanelButtonImages images = Cut(pimgNormal, pimgHover, pimgDisable, x, y, width, height);
    return WithCaption(
        AddRadioButton(id, caption, group, x - getX(), y - getY(), width, height, &images, color), font, dx,
        dy);
}

TStyleRadioButton* TPanelBase::AddRadioButtonFromTrack(const std::string& id, const std::string& caption,
                                                       const std::string& group, int x, int y, int width,
                                                       int height, gcn::SDLTrueTypeFont* font, int dx, int dy,
                                                       const gcn::Color& color) {
    const TPanelButtonImages images =
        Cut(pimgNormalTrack, pimgHoverTrack, pimgDisableTrack, x, y, width, height);
    return WithCaption(
        AddRadioButton(id, caption, group, x - getX(), y - getY(), width, height, &images, color), font, dx,
        dy);
}

TStyleRadioButton* TPanelBase::AddRadioButtonCustom(const std::string& id, const std::string& caption,
                                                    const std::string& group, int x, int y, int width,
                                                    int height, const TPanelButtonImages* images,
                                                    gcn::SDLTrueTypeFont* font, int dx, int dy,
                                                    const gcn::Color& color) {
    TPanelButtonImages looks;
    if (images) {
        looks.normal = images->normal;
        looks.down = images->down;
    }
    return WithCaption(
        AddRadioButton(id, caption, group, x - getX(), y - getY(), width, height, &looks, color), font, dx,
        dy);
}

int TPanelBase::AddValue(int id, int value, const std::string& caption, gcn::Button* button) {
    Values.emplace_back(id, value, caption, button);
    return 0;
}

int TPanelBase::GetValue(int id) const {
    for (const TValueDesc& entry : Values)
        if (entry.id == id) return entry.value;
    return 0;
}

void TPanelBase::SetValue(int id, int value) {
    for (TValueDesc& entry : Values)
        if (entry.id == id) entry.value = value;
}

void TPanelBase::SetValueCaption(int id, const std::string& caption) {
    for (TValueDesc& entry : Values)
        if (entry.id == id) entry.setCaption(caption);
}
