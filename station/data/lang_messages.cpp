#include "station/data/lang_messages.h"

#include <algorithm>
#include <cstdio>
#include <guichan/exception.hpp>
#include <guichan/image.hpp>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/data/game_db_srv.h"

namespace {

constexpr int NOT_CHOSEN = -1;
constexpr int CURRENCY_MESSAGE = 2;
constexpr int LANGUAGE_NAME_MESSAGE = 3;
constexpr int PICTURES = 1200;
const std::string MISSING = "?";

}  // namespace

int TLangDescriptor::AddLangMessage(int id, int, const std::string& text) {
    // What a translator has left empty comes from the default language.
    if (!text.empty() || ID == DEFAULT_LANGUAGE) messages.emplace(id, text);
    return 0;
}

std::string TLangDescriptor::GetMessage(int id) const {
    if (id < 0) return "";
    const auto found = messages.find(id);
    return found == messages.end() ? MISSING : found->second;
}

std::string TLangDescriptor::GetMessage2(int id, const std::string& defaultText, TGameDBSrv* database) {
    if (id < 0) return "";
    const auto found = messages.find(id);
    if (found != messages.end()) return found->second;
    if (ID == DEFAULT_LANGUAGE) {
        if (database != nullptr) database->tmpInsertLangMessage(id, defaultText);
        AddLangMessage(id, 0, defaultText);
    }
    return defaultText;
}

TLangMessages::TLangMessages() = default;

TLangMessages::~TLangMessages() = default;

int TLangMessages::Load(void*) {
    CurrentLangID = NOT_CHOSEN;
    languages.clear();
    images.clear();
    pDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    if (pDBSrv == nullptr) return -1;
    LoadLangDescriptions();
    LoadLangMessages();
    const std::string station = pApplication->GetParam("ClientIP")->AsString();
    firstLanguage = InList(static_cast<int>(pDBSrv->GetParamIntForIP(station, "DEF_LANGUAGE")));
    CurrentLangID = firstLanguage;
    return 0;
}

// The language, else the default one, else any that there is.
int TLangMessages::InList(int id) {
    if (GetDescriptor(id) != nullptr) return id;
    const bool hasDefault = GetDescriptor(DEFAULT_LANGUAGE) != nullptr;
    return hasDefault || languages.empty() ? DEFAULT_LANGUAGE : languages.front().ID;
}

int TLangMessages::LoadLangDescriptions() {
    if (pDBSrv == nullptr) return -1;
    pDBSrv->LoadLangDesc(this);
    return 0;
}

int TLangMessages::LoadLangMessages() {
    const std::string currency = pApplication->GetParam("BILL_CURRENCY")->AsString();
    for (TLangDescriptor& language : languages) {
        pDBSrv->LoadLangMsgs(language.ID, this);
        language.AddLangMessage(CURRENCY_MESSAGE, 0, currency);
    }
    return 0;
}

int TLangMessages::AddDescriptor(int id, const std::string& caption) {
    languages.emplace_back(id, caption);
    return 0;
}

TLangDescriptor* TLangMessages::GetDescriptor(int id) {
    const auto found = std::find_if(languages.begin(), languages.end(),
                                    [id](const TLangDescriptor& one) { return one.ID == id; });
    return found == languages.end() ? nullptr : &*found;
}

std::string TLangMessages::GetLangCaption(int id) {
    if (CurrentLangID == NOT_CHOSEN) return "SELECT LANGUAGE";
    const TLangDescriptor* language = GetDescriptor(id == CURRENT_LANGUAGE ? CurrentLangID : id);
    return language != nullptr ? language->Caption : "";
}

int TLangMessages::Chosen(int language) {
    if (CurrentLangID == NOT_CHOSEN) CurrentLangID = DEFAULT_LANGUAGE;
    return language == CURRENT_LANGUAGE ? CurrentLangID : language;
}

std::string TLangMessages::GetMessage(int id, int language) {
    language = Chosen(language);
    const TLangDescriptor* descriptor = GetDescriptor(language);
    if (descriptor == nullptr) return MISSING;
    if (id == LANGUAGE_NAME_MESSAGE) return GetLangCaption(language);
    const std::string text = descriptor->GetMessage(id);
    if (text != MISSING) return text;
    const TLangDescriptor* fallback = GetDescriptor(DEFAULT_LANGUAGE);
    return fallback != nullptr ? fallback->GetMessage(id) : MISSING;
}

std::string TLangMessages::GetMessage2(int id, const std::string& defaultText, int language) {
    language = Chosen(language);
    const TLangDescriptor* descriptor = GetDescriptor(language);
    if (descriptor == nullptr) return defaultText;
    if (id == LANGUAGE_NAME_MESSAGE) return GetLangCaption(language);
    const std::string text = descriptor->GetMessage(id);
    if (text != MISSING) return text;
    TLangDescriptor* fallback = GetDescriptor(DEFAULT_LANGUAGE);
    return fallback != nullptr ? fallback->GetMessage2(id, defaultText, pDBSrv) : defaultText;
}

gcn::Image* TLangMessages::GetImgMessage(int id, int language) {
    language = Chosen(language);
    if (id < 0 || id >= PICTURES) return nullptr;
    const auto [entry, isNew] = images.try_emplace({language, id});
    if (isNew) {
        const std::string path = pApplication->GetParam("ImageDir")->AsString() + "/TextImages/" +
                                 std::to_string(language) + "/" + std::to_string(id) + ".png";
        try {
            entry->second.reset(gcn::Image::load(path));
        } catch (const gcn::Exception&) {
            std::printf("Can not load: %s\n", path.c_str());
        }
    }
    return entry->second.get();
}

std::list<TLangDescriptor>::iterator TLangMessages::NextInList() {
    const auto current = std::find_if(languages.begin(), languages.end(),
                                      [this](const TLangDescriptor& one) { return one.ID == CurrentLangID; });
    const auto next = current == languages.end() ? current : std::next(current);
    return next == languages.end() ? languages.begin() : next;
}

int TLangMessages::NextLanguage() {
    if (CurrentLangID == NOT_CHOSEN || languages.empty()) return -1;
    CurrentLangID = NextInList()->ID;
    pApplication->GenerateAction(Action::LanguageChanged, 0);
    return 0;
}

void TLangMessages::BackToDefault() {
    if (CurrentLangID == firstLanguage) return;
    CurrentLangID = firstLanguage;
    pApplication->GenerateAction(Action::LanguageChanged, 0);
}

int TLangMessages::GetNextLangID() {
    return CurrentLangID == NOT_CHOSEN || languages.empty() ? -1 : NextInList()->ID;
}
