#pragma once

// The pictures of the whole player screen, from which all panels cut their buttons: TSystemGUI's surfaces and
// TPanelBase's pictures. A plain one stands in for a missing file.
void LoadSkins();
void FreeSkins();
