#pragma once

#include <functional>
#include <future>
#include <string>

class TMenuPanelBase;

// Runs a preset's script on the master, one at a time, and tells the operator of one that failed.
class TPresetLoader {
public:
    explicit TPresetLoader(TMenuPanelBase& panel) : panel(panel) {}
    ~TPresetLoader();

    void Load(const std::string& name, std::function<void()> onLoaded);
    bool IsRunning() const { return exitCode.valid(); }
    void OnExit();  // the operator's own: he has read what failed

private:
    void Await();
    bool TellFailure(int result);  // false: nobody could see it

    TMenuPanelBase& panel;
    std::string script;
    std::function<void()> whenLoaded;
    std::shared_future<int> exitCode;
};
