#include "station/gui/drawing/language_caption.h"

#include "framework/application.h"
#include "station/data/lang_messages.h"

TLanguageCaption LanguageCaption(const std::string& text, int id, int language) {
    if (id < 0) return {};
    auto* messages =
        id > 0 && brix2::pApp ? brix2::pApp->FindModule<TLangMessages>("LangMessages1") : nullptr;
    if (!messages) return {nullptr, text};
    if (gcn::Image* image = messages->GetImgMessage(id, language)) return {image, text};
    const std::string own = messages->GetMessage2(id, text, language);
    return {nullptr, own.empty() ? text : own};
}

std::string LanguageText(int id, const std::string& defaultText) {
    auto* messages = brix2::pApp ? brix2::pApp->FindModule<TLangMessages>("LangMessages1") : nullptr;
    return messages ? messages->GetMessage2(id, defaultText) : defaultText;
}
