#pragma once

#include "framework/app_module.h"
#include "station/gui/message_box.h"
#include "station/gui/panel_base.h"

// Every screen of the attendant and the operator. It has a message box of its own, is offered the devices'
// events before all others, and closes with the whole attendant menu.
class TMenuPanelBase : public TPanelBase, public brix2::TAppModule {
public:
    TMenuPanelBase(gcn::Container* parent, int x, int y, int width, int height);
    ~TMenuPanelBase() override;

    void ShowMessage(const std::string& title, const std::string& text, const std::string& text2, int ms);
    void HideMessage();
    // A panel that opens over its menu shows its messages there. The menu has to outlive it.
    void ShareMessageBoxOf(const TMenuPanelBase& menu);
    virtual void Exit();  // closes all menu panels

    // With the click of the menus.
    using TPanelBase::AddButton;
    using TPanelBase::AddComfirmButton;
    TStyleButton2* AddButton(const std::string& id, const std::string& caption, int x, int y, int width,
                             int height, const TPanelButtonImages* images, const std::string& line2,
                             const gcn::Color& color) override;
    TStyleComfirmButton2* AddComfirmButton(const std::string& id, const std::string& caption, int x, int y,
                                           int width, int height, const TPanelButtonImages* images,
                                           const std::string& line2, const gcn::Color& color) override;

    int Ioctl(unsigned code, intptr_t data) override;  // SDL events, as any module gets them
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }

protected:
    TMessageBox* pMessageBox;
};
