#pragma once

#include "platform/machine.h"
#include "station/data/device_codes.h"
#include "tests/station/devices/simulated/simulated_device.h"
#include "tests/system/trial_casino.h"

// A real station with simulated devices on its ports. Start a casino's stations in the order of their
// indexes.
class FittedStation {
public:
    FittedStation(TrialCasino& casino, size_t index)
        : casino(casino), index(index), root(casino.folder / ("cabinet" + std::to_string(index + 1))) {}

    // `kind` begins the names of its two parameters, as in TOUCH_TYPE and TOUCH_PORT.
    template <class Device, class... Arguments>
    Device& Fit(const std::string& kind, int type, const std::string& port, Arguments... arguments) {
        auto device = std::make_unique<TPlugged<Device>>(root / "dev" / port, arguments...);
        Set(kind + "_TYPE", type);
        SetText(kind + "_PORT", device->Port());
        Device& fitted = *device;
        Devices.push_back(std::move(device));
        return fitted;
    }
    void Set(const std::string& name, int value) { casino.Set(Ip(), name, value); }
    void SetText(const std::string& name, const std::string& text) { casino.Set(Ip(), name, 0, text); }

    void Start(const Program::Environment& more = {}) {
        openingsBefore = Count(BETS_OPEN);
        const auto usual = casino.stationSettings;
        casino.stationSettings["INSTALL_ROOT"] = root.string();
        for (const auto& [name, value] : more) casino.stationSettings[name] = value;
        if (casino.stations.size() > index)
            casino.StartStation(index);
        else
            casino.AddStation();
        casino.stationSettings = usual;
    }
    // Whether it ended in order.
    bool Stop(std::chrono::milliseconds atMost = std::chrono::seconds(60)) {
        Process().Signal(SIGTERM);
        const auto ending = Process().Wait(atMost);
        return ending && WIFEXITED(*ending) && WEXITSTATUS(*ending) == EXIT_SUCCESS;
    }
    Program& Process() { return casino.stations.at(index); }

    // In its log, of all its runs.
    int Count(const std::string& text) const {
        return Program("", casino.folder / ("station" + std::to_string(index + 1)) / "kv7.log").Count(text);
    }
    bool Logs(const std::string& text, int times = 1) const {
        return TrialCasino::WaitFor([&] { return Count(text) >= times; }, 150);
    }
    template <class Step>
    bool LogsAfter(Step step, const std::string& text) const {
        const int before = Count(text);
        step();
        return Logs(text, before + 1);
    }

    // Does `bet` as bets open, but not in the game that the station has joined at its start: that one's time
    // may be all but over. Gives the credits of the game: on the cell, and in all.
    template <class Step>
    std::pair<int64_t, int64_t> Bet(Step bet, int column, int row) {
        if (!Logs(BETS_OPEN, std::max(Count(BETS_OPEN), openingsBefore + 1) + 1) ||
            !LogsAfter(bet, "Saved bets"))
            return {};
        const auto games = casino.Games(index);
        if (games.empty()) return {};
        const auto cell = casino.Sql("select X" + std::to_string(column) + "Y" + std::to_string(row) +
                                     " from BETS_HISTORY where CLIENT_IP = '" + Ip() +
                                     "' and GAME_ID = " + std::to_string(games.back().Id));
        return {cell.empty() ? 0 : cell[0][0], games.back().Staked};
    }

    std::string Ip() const { return TrialCasino::Ip(index); }

    std::vector<std::unique_ptr<TSimulatedDevice>> Devices;

private:
    static constexpr char BETS_OPEN[] = "Bets are allowed.";

    TrialCasino& casino;
    const size_t index;
    const std::filesystem::path root;
    int openingsBefore = 0;  // its last start
};
