#pragma once

#include <string>

#include "station/gui/panels/menu_panel_base.h"

// What the key programming and its editors do alike with a slot, numbered from 1.

// Another station may have programmed keys meanwhile, so every change begins with this. False has shown an
// error.
bool ReloadKeys(TMenuPanelBase& panel);

// False has shown "FORBIDDEN" with the refusal.
bool MayChangeSlot(TMenuPanelBase& panel, int slot, const char* refusal);

// A card in the reader that has no slot yet takes this one; else the slot keeps its card.
bool WriteSlot(int slot, const std::string& rights, const std::string& name);

void ShowSlotMessage(TMenuPanelBase& panel, int slot, const std::string& name, const char* outcome);
