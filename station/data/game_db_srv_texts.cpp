// The database log, the texts of the languages and the mini game's history.

#include <utility>

#include "framework/return_codes.h"
#include "station/data/game_db_srv_object.h"
#include "station/data/lang_messages.h"
#include "station/data/log_pieces.h"

using platform::DatabaseStatement;

int TGameDBSrvObject::WriteLog(const std::string& clientIP, int64_t gameId, uint32_t logType,
                               const std::string& message) {
    for (const std::string& piece : LogPieces(message))
        Run(Weight::Incidental, "execute procedure WRITE_LOG(?, ?, ?, ?)",
            {clientIP, gameId, int64_t{logType}, piece});
    return RET_OK;
}

int TGameDBSrvObject::LoadLangDesc(TLangMessages* target) {
    if (target == nullptr) return RET_PARAM_ERROR;
    std::vector<std::pair<int, std::string>> languages;
    if (!Run(Weight::Incidental,
             "select LANG_ID, LANG_CAPTION from LANGUAGES where LANG_ID > 10 and VISIBLE > 0", {},
             [&](DatabaseStatement& row) {
                 languages.clear();
                 while (row.Fetch()) languages.emplace_back(row.Integer(0), row.Text(1));
             }))
        return RET_GENERAL_ERROR;
    for (const auto& [id, caption] : languages) target->AddDescriptor(id, caption);
    return RET_OK;
}

int TGameDBSrvObject::LoadLangMsgs(int langId, TLangMessages* target) {
    if (target == nullptr) return RET_PARAM_ERROR;
    struct Message {
        int id, subId;
        std::string text;
    };
    std::vector<Message> messages;
    if (!Run(Weight::Incidental,
             "select LANG_MSG_ID, LANG_MSG_SUB_ID, LANG_MESSAGE from LANG_MESSAGES where LANG_ID = ?",
             {int64_t{langId}}, [&](DatabaseStatement& row) {
                 messages.clear();
                 while (row.Fetch())
                     messages.push_back(
                         {static_cast<int>(row.Integer(0)), static_cast<int>(row.Integer(1)), row.Text(2)});
             }))
        return RET_GENERAL_ERROR;
    if (TLangDescriptor* language = target->GetDescriptor(langId))
        for (const Message& message : messages)
            language->AddLangMessage(message.id, message.subId, message.text);
    return RET_OK;
}

int TGameDBSrvObject::tmpInsertLangMessage(int messageId, const std::string& text) {
    return Change(Weight::Incidental,
                  "insert into LANG_MESSAGES(LANG_MSG_ID, LANG_MSG_SUB_ID, LANG_ID, LANG_MESSAGE) "
                  "values (?, 0, ?, ?)",
                  {int64_t{messageId}, int64_t{DEFAULT_LANGUAGE}, text});
}

int TGameDBSrvObject::MiniGameHistoryInsert(const std::string& clientIP, int64_t gameId, int64_t betCredits,
                                            int64_t winCredits, const std::string& description) {
    if (betCredits == 0 && winCredits == 0) return RET_OK;
    return Change(Weight::Essential,
                  "insert into MINIGAME_HISTORY(CLIENT_IP, GAMBLE_TIMESTAMP, GAME_ID_ON_ROULETTE, "
                  "BET_VALUE_CREDITS, WIN_VALUE_CREDITS, RESULT_DESCRIPTION) "
                  "values (?, current_timestamp, ?, ?, ?, ?)",
                  {clientIP, gameId, betCredits, winCredits, description});
}
