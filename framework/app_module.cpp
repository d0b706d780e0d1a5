#include "framework/app_module.h"

#include <cstdio>

#include "framework/application.h"

namespace brix2 {

void TAppModule::Enable() {
    if (!Enabled) OnEnable();
    Enabled = true;
}

void TAppModule::Disable() {
    if (Enabled) OnDisable();
    Enabled = false;
}

int TAppModule::Init(TApplication* application, const std::string& name, void* data) {
    if (!application || name.empty()) return -1;
    pApplication = application;
    ModuleName = name;
    Enable();
    pApplication->AddModule(this);
    return data ? Load(data) : 0;
}

int TAppModule::Destroy() {
    if (!pApplication) return -1;
    Unload();
    pApplication->RemoveModule(this);
    delete this;
    return 0;
}

}  // namespace brix2
