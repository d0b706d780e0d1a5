#pragma once

#include "tests/station/devices/simulated/simulated_device.h"

// A glass in front of the picture. Orders: "touch X Y", or "hold X Y" and "lift", in the picture's pixels;
// how the glass is built in: "askew", "turned" (the picture is, by 180 degrees), "crossed" (its axes),
// "screen W H".
class TSimulatedTouchScreen : public TSimulatedDevice {
public:
    int Resets() const { return Lock(), resets; }

protected:
    // From the glass's left and upper edge, each 0 to 1.
    virtual TFrame Report(bool touching, double across, double down) = 0;
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;
    // The two values in the order in which this glass is wired.
    std::pair<int, int> Wired(double x, double y) const;

    int resets = 0;

private:
    void OnTick() override;
    void SendReport(bool touching);

    bool askew = false, turned = false, crossed = false;
    double width = 1280, height = 1024;
    double x = 0, y = 0;
    bool held = false;
};

class TSimulatedMicroTouch : public TSimulatedTouchScreen {
    void OnReceived(TInput& input) override;
    TFrame Report(bool touching, double across, double down) override;

    bool tablet = false;
};

class TSimulatedElo : public TSimulatedTouchScreen {
    void OnReceived(TInput& input) override;
    TFrame Report(bool touching, double across, double down) override;
};

class TSimulatedGalax : public TSimulatedTouchScreen {
public:
    explicit TSimulatedGalax(int bits = 11) : bits(bits) {}

private:
    void OnReceived(TInput& input) override;
    TFrame Report(bool touching, double across, double down) override;

    const int bits;
};
