#include "station/setup/master_computer/gprs_config.h"

#include "link/client/file_param_script.h"
#include "link/client/whclientdrv.h"
#include "station/data/db_param.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/setup/common/master_scripts.h"
#include "station/setup/master_computer/network_tools.h"

namespace {

constexpr char WHEEL_NAME[] = "ROULETTE_NAME";
constexpr char GATEWAY_WANTED[] = "SPECIFY";  // shown, and never stored

enum : TConditions { ADDRESS_GIVEN = 1 };

// As the tab key walks through them.
constexpr EMasterValue FIELD_ORDER[] = {
    NET_METHOD,    NET_ADDRESS,     NET_MASK,          NET_GATEWAY,       TUNNEL_PORT,
    SMTP_HOST,     SMTP_USER,       SMTP_PASSWORD,     SIM_PIN,           SMS_PORT,
    SMS_SPEED,     SMS_INIT,        GPRS_PHONE_NUMBER, GPRS_ACCESS_POINT, GPRS_USER,
    GPRS_PASSWORD, GPRS_PARAMETERS, GPRS_PORT,         GPRS_SPEED,
};

constexpr TMenuButton BUTTONS[] = {
    {"btnHelp", 665, "NET REST.", "[ help ]", 172, 539}, {"btnPay", 667, "NET INFO", "[ pay ]", 252, 539},
    {"btnLang", 668, "PING", "[ lang ]", 412, 539},      {"btnMax", 664, "GPRS OFF", "[ max ]", 572, 539},
    {"btnStart", 663, "GPRS ON", "[ start ]", 652, 539}, {"btnChip", 666, "GPRS INFO", "[ chip ]", 732, 539},
};

std::string Quoted(EMasterValue value) {
    return std::string("\"") + MasterValue(value).caption + "\"";
}

std::string NotStored(const std::string& what, int result) {
    return result == TFileParamEdit::NOT_TOLD ? "The master has not told whether " + what + " is stored."
                                              : what + " was not stored.";
}

}  // namespace

TGPRSConfig::TGPRSConfig(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, true) {
    SetCaption(LanguageText(928, "Master Computer Configuration utility"));
    AddFields({{WHEEL_NAME, WHEEL_WIDE, "Roulette name", 180, 100, 200, AS_TEXT}});
    pFocusWidget = &Field(WHEEL_NAME);
    AddHeading("Internet settings", 145, 152);
    AddHeading("Email Reporting", 145, 375);
    pMethod = AddValueSelect(MasterValue(NET_METHOD).caption, "", "", 30, 185, 200, 30, false, true);
    for (const EMasterValue value : FIELD_ORDER) AddFileField(value);
    FileField(NET_METHOD).setVisible(false);  // the selector stands for it
    for (const EMasterValue value : {NET_ADDRESS, NET_MASK, NET_GATEWAY})
        Governed(&FileField(value), ALWAYS, ADDRESS_GIVEN);
    for (const EMasterValue secret : {SMTP_PASSWORD, GPRS_PASSWORD, SIM_PIN}) FileField(secret).mask = "*";
    for (const TMenuButton& button : BUTTONS) AddSmallButton(*this, button);
}

void TGPRSConfig::AddFileField(EMasterValue value) {
    const TMasterValue& row = MasterValue(value);
    fileFields[value] =
        new TFileParamEdit(this, row.x, row.y, 200, 25, row.file, row.key, row.mode, row.caption);
    fileFields[value]->SetParseField(row.parseField);
    fileFields[value]->SetPrependString(row.prepend);
}

int TGPRSConfig::OnShow() {
    bool isAnswering = DoesMasterAnswer(), isRefused = false;
    for (TFileParamEdit* field : fileFields) {
        if (isAnswering) {
            isAnswering = field->Reload();
            isRefused = field->StoredText() == "!Error3!";
        } else {
            field->LeaveUnread();
        }
    }
    if (!isAnswering) ShowError(isRefused ? MASTER_REFUSES : MASTER_AWAY);
    FollowPort(FileField(TUNNEL_PORT).StoredText());

    pMethod->ClearValues();
    pMethod->AddValue("STATIC IP", "none", 0);
    pMethod->AddValue("DHCP", "dhcp", 0);
    pMethod->AddValue("BOOTP", "bootp", 0);
    pMethod->SetValue(FileField(NET_METHOD).getText(), 0);
    return 0;
}

bool TGPRSConfig::IsAddressGiven() const {
    return pMethod->GetstrValue() != "dhcp" && pMethod->GetstrValue() != "bootp";
}

TConditions TGPRSConfig::Conditions() {
    return If(IsAddressGiven(), ADDRESS_GIVEN);
}

void TGPRSConfig::UpdateRows() {
    TFileParamEdit& gateway = FileField(NET_GATEWAY);
    if (IsAddressGiven() && gateway.getText() == NO_ADDRESS) gateway.setText(GATEWAY_WANTED);
}

bool TGPRSConfig::HasNewValue(EMasterValue value) const {
    const std::string& text = FileField(value).getText();
    return FileField(value).isModified() && !text.empty() &&
           !(value == NET_GATEWAY && text == GATEWAY_WANTED);
}

std::string TGPRSConfig::BeforeSaveData(const std::string&) {
    FileField(NET_METHOD).setText(pMethod->GetstrValue());
    if (!IsAddressGiven()) FileField(NET_GATEWAY).setText(NO_ADDRESS);
    for (const EMasterValue value : FIELD_ORDER) {
        if (!HasNewValue(value)) continue;
        if (!FileField(value).IsKnown()) return Quoted(value) + " was not read from the master.";
        if (!Fits(MasterValue(value).form, FileField(value).getText()))
            return "Invalid value for " + Quoted(value);
        if (!IsMasterThere()) return MASTER_AWAY;
    }
    // The row is the wheel's, but it is the master that reads it.
    ExtraSaveFlags = Field(WHEEL_NAME).Param().Modified() ? SAVED_FOR_MASTER : 0;
    return "";
}

int TGPRSConfig::AfterSaveData(const std::string&) {
    for (int i = 0; i < MASTER_VALUES; ++i) {
        const auto value = static_cast<EMasterValue>(i);
        if (HasNewValue(value)) {
            if (value == TUNNEL_PORT) ReadPortInUse();
            const int result = FileField(value).Save();
            if (result < 0) return FailSave(NotStored(Quoted(value), result));
            isRestartDue = isRestartDue || value >= NET_ADDRESS;
        }
        const int moved = value == TUNNEL_PORT ? MoveFirewallRule() : 0;
        const char* const rule = moved == TFileParamEdit::NOT_TOLD ? "" : "The firewall's rule for ";
        if (moved < 0) return FailSave(NotStored(rule + Quoted(value), moved));
    }
    if (isRestartDue && StartOnMaster(ApplyNewAddressCommand()) != whclientdrv::RET_SUCCESS)
        return FailSave("The network was not restarted.");
    isRestartDue = false;
    return 0;
}

void TGPRSConfig::ReadPortInUse() {
    const TMasterValue& row = MasterValue(TUNNEL_PORT);
    FollowPort(AskMaster(ReadFileValueScript(row.file, row.key, false, row.parseField), 1000));
    orderedPort = FileField(TUNNEL_PORT).getText();
}

// Another station may have moved it meanwhile, and with it the firewall's rule. But the file is ahead of the
// rule after a save here that failed half way, or that the master has answered too late.
void TGPRSConfig::FollowPort(const std::string& portInFile) {
    if (Fits(TCP_PORT, portInFile) && portInFile != orderedPort) firewallPort = portInFile;
}

int TGPRSConfig::MoveFirewallRule() {
    const std::string& port = FileField(TUNNEL_PORT).StoredText();
    if (!Fits(TCP_PORT, port)) return 0;  // it was never read
    if (port != firewallPort && Fits(TCP_PORT, firewallPort)) {
        for (const char* file : {"/etc/sysconfig/iptables", "/etc/sysconfig/iptables.save"}) {
            const std::string answer =
                AskMaster(MovePortRuleScript(file, std::stoi(firewallPort), std::stoi(port)), 1000);
            if (answer != FILE_VALUE_STORED) return answer == "!timeout!" ? TFileParamEdit::NOT_TOLD : -1;
        }
    }
    firewallPort = port;
    if (port == orderedPort) orderedPort.clear();
    return 0;
}

void TGPRSConfig::action(const std::string& eventId, gcn::Widget* widget) {
    if (eventId == "btnStart") return Start(FileWord("/Wheelhost/GPRSConnect.sh"), "Plase wait...", 35000);
    if (eventId == "btnMax") return Start(FileWord("/Wheelhost/GPRSDisconnect.sh"), "Plase wait...", 5000);
    if (eventId == "btnHelp") return Start(RestartEverythingCommand(), "Please wait...", 5000);
    if (eventId == "btnChip") return Ask(GPRS_INFO);
    if (eventId == "btnPay") return Ask(NET_INFO);
    if (eventId == "btnLang") return Ask(PING);
    TSetupBase::action(eventId, widget);
}

void TGPRSConfig::Start(const std::string& command, const char* waitText, int showMs) {
    if (!IsSentToMaster(*this, StartOnMaster(command))) return;
    ShowMessage("", LanguageText(787, waitText), "", showMs);
}

void TGPRSConfig::Ask(const TNetworkQuestion& question) {
    if (!DoesMasterAnswer()) return ShowError(MASTER_AWAY);
    const TToolMessage message = question.explain(AskMaster(question.script, question.waitMs));
    ShowMessage(message.title, message.text, message.text2, message.showMs);
}
