#include "station/gui/editors/file_param_edit.h"

#include <fstream>

#include "link/client/whclient_data.h"
#include "link/client/whclientdrv.h"
#include "link/game_status.h"
#include "station/game/application/roulette_client.h"
#include "station/gui/editors/edit_look.h"
#include "tests/link/script_calls.h"
#include "tests/link/scripted_master.h"
#include "tests/station/gui/trial_window.h"

namespace {

class TTrialClient : public TRouletteClient {
public:
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }
    int getFPS() override { return 0; }
};

// A master that runs the scripts it is sent, unless it shall be out of reach.
class FileParamEdit : public testing::Test {
protected:
    FileParamEdit()
        : master([this](const TScriptedMaster::TCall& call) {
              if (!isReachable) return TScriptedMaster::SILENCE;
              return call.Method == "RunScript" ? RunAsMaster(ScriptOf(call.Body))
                                                : EncodeGameStatus({}).toXml();
          }) {
        platform::ReleaseClock();  // the link needs a real one
        setenv("INSTALL_ROOT", folder.Path("").c_str(), 1);
        station.OutputToConsole = false;
        station.hWhClient = whclientdrv::Init("127.0.0.1", master.Port, false);
        SetReachable(true);
        pRouletteClient = &station;
    }
    ~FileParamEdit() override {
        whclientdrv::Destroy(station.hWhClient);
        pRouletteClient = nullptr;
        unsetenv("INSTALL_ROOT");
    }

    void SetReachable(bool on) {
        isReachable = on;
        station.hWhClient->Patience = on ? 30 : 1;
    }
    TFileParamEdit* Edit(const std::string& key, int mode) {
        auto* edit = new TFileParamEdit(window.panel, 300, 100, 200, 24, "/network", key, mode, "Caption");
        edit->Reload();
        return edit;
    }

    TemporaryFolder folder;
    const std::string file = folder.Path("network");
    std::atomic<bool> isReachable{true};
    TScriptedMaster master;
    TTrialClient station;
    TTrialWindow window{&station};
};

}  // namespace

TEST_F(FileParamEdit, ChangesItsLineAndNothingElse) {
    const std::string before = "# GATEWAY=old\nGATEWAY=10.0.0.1\nPASS=\"a b\"\nEMPTY=\nlast";
    const struct {
        const char* key;
        int mode;
        const char *value, *newValue, *after;
    } cases[] = {
        {"GATEWAY=", 0, "10.0.0.1", "10.0.0.2",
         "# GATEWAY=old\nGATEWAY=10.0.0.2\nPASS=\"a b\"\nEMPTY=\nlast"},
        {"PASS=", 1, "a b", "1`id`;|<&/\\$x'",
         "# GATEWAY=old\nGATEWAY=10.0.0.1\nPASS=\"1`id`;|<&/\\$x'\"\nEMPTY=\nlast"},
        {"EMPTY=", 0, "", "full", "# GATEWAY=old\nGATEWAY=10.0.0.1\nPASS=\"a b\"\nEMPTY=full\nlast"},
        {"NEW=", 0, "", "1", "# GATEWAY=old\nGATEWAY=10.0.0.1\nPASS=\"a b\"\nEMPTY=\nlast\nNEW=1\n"},
    };
    for (const auto& one : cases) {
        std::ofstream(file) << before;
        TFileParamEdit* edit = Edit(one.key, one.mode);
        EXPECT_EQ(edit->getText(), one.value) << one.key;
        EXPECT_EQ(edit->Save(), 1) << "nothing to do";
        edit->setText(one.newValue);
        EXPECT_EQ(edit->Save(), 0) << one.key;
        EXPECT_FALSE(edit->isModified());
        EXPECT_EQ(TemporaryFolder::Content(file), one.after);
    }
    std::ofstream(file) << "wheel 7\n";
    TFileParamEdit* whole = Edit("", TFileParamEdit::WHOLE_FILE);
    EXPECT_EQ(whole->getText(), "wheel 7");
    whole->setText("wheel 8");
    EXPECT_EQ(whole->Save(), 0);
    EXPECT_EQ(TemporaryFolder::Content(file), "wheel 8\n");
}

TEST_F(FileParamEdit, AFailureLeavesTheFieldMarkedAndTheFileAsItWas) {
    std::ofstream(file) << "GATEWAY=1\n";
    TFileParamEdit* edit = Edit("GATEWAY=", 0);
    edit->setText("2");
    SetReachable(false);
    EXPECT_EQ(edit->Save(), TFileParamEdit::NOT_TOLD);
    window.Frame();
    EXPECT_TRUE(window.Shows(EDIT_CHANGED, 310, 120));

    edit->Reload();
    EXPECT_EQ(edit->getText(), "!timeout!");
    edit->setText("!timeout");
    SetReachable(true);
    EXPECT_EQ(edit->Save(), -1) << "what the file holds isn't known";
    EXPECT_EQ(TemporaryFolder::Content(file), "GATEWAY=1\n");
}

TEST_F(FileParamEdit, APasswordIsHiddenButForItsLastCharacter) {
    TFileParamEdit* edit = Edit("PASS=", 0);
    edit->setText("abc");
    edit->mask = "*";
    window.Frame();
    const std::vector<int> masked = window.Look(*edit);
    edit->mask = "";
    edit->setText("**c");
    window.Frame();
    EXPECT_EQ(window.Look(*edit), masked);
}
