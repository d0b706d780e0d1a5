#include "station/game/keys/admin_key_system_object.h"

#include <algorithm>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/formatted.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/human_input_devices.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"
#include "station/gui/system_gui.h"

using namespace brix2;

namespace {

constexpr int PROGRAMMED_KEYS = 10;
constexpr int OWNER_KEYS = 3;
constexpr int FIRST_OWNER_KEY = 8;
constexpr int INTERNAL_KEY = 9;
constexpr int IDENTITY_BYTES = 7;
constexpr int LONGEST_IDENTITY = 20;

constexpr uint32_t KEY_WAITS_MS = 100;
constexpr uint32_t NEXT_LOOK_MS = 1000;
constexpr int BOOKED_MS = 10000;

constexpr char WAITING_HANDPAY[] = "HANDPAY_WAITING";

constexpr char ROOT_REQUEST[] = "ROOT_GRANTS";
constexpr char ROOT_KEY[] = "_ROOT_GRANTS_";
const std::string ONE_USE_REQUEST = "ONEUSE_PERMIT";  // followed by its rights
constexpr char ONE_USE_KEY[] = "_ONEUSE_PERMIT_";

// Keys of the keyboard that stand for a key in the reader, for a station without one.
const struct {
    SDLKey Key;
    const char* Parameter;
    const char* Code;
} KEYBOARD_KEYS[] = {
    {SDLK_F1, "KEYBOARD_KEY_F1_CODE", "640-582-719-305-846-213"},
    {SDLK_F8, "KEYBOARD_KEY_F8_CODE", "640-582-719-305-846-274"},
    {SDLK_F11, "KEYBOARD_KEY_F11_CODE", "640-582-719-305-846-359"},
};

bool IsKeyIn(const SDL_Event& event) {
    const auto standsForKey = [&event](const auto& known) { return known.Key == event.key.keysym.sym; };
    if (event.type == SDL_KEYDOWN)
        return std::any_of(std::begin(KEYBOARD_KEYS), std::end(KEYBOARD_KEYS), standsForKey);
    return event.type == SDL_USEREVENT && (event.user.code & EVENT_USER_KEY_IN) == EVENT_USER_KEY_IN;
}

}  // namespace

int TAdminKeySystemObject::Load(void*) {
    Keys.clear();
    pGameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    pHID = pApplication->FindModule<THumanInputDevices>("HID1");
    if (!pGameDBSrv || !pGameClient || !pHID) return -1;

    currentKey.Number = lastKey.Number = NO_KEY;
    currentKey.CounterID = lastKey.CounterID = -1;
    currentKey.Code = "NO_KEY";
    lastKey.Code.clear();
    ClearPayoutCredit();
    ClearPayinMoneyValue();
    wasAuthenticated = HandpayMode = false;
    LoadKeys();
    Enable();
    UnknownKeyCount = 0;
    ReadParameters();
    unconfirmedHandpay.reset();
    GetUnconfirmedHandpay();

    pApplication->AddActionListener(Action::DoHandpay, this, &TAdminKeySystem::StartHandPay);
    pApplication->AddActionListener(Action::OnCashableCreditsRestored, this,
                                    &TAdminKeySystemObject::OnCashableCreditsRestored);
    pApplication->AddActionListener(Action::OnClientUnlock, this, &TAdminKeySystemObject::OnClientUnlock);
    pApplication->AddActionListener(Action::RequestOpenAdminMenuWithFullAccess, this,
                                    &TAdminKeySystemObject::OnOpenAdminMenuWithFullAccessRequest);
    pApplication->AddActionListener(Action::AttendantMenuOnClose, this,
                                    &TAdminKeySystemObject::OnAttendanMenuClose);
    return 0;
}

int TAdminKeySystemObject::Unload() {
    Keys.clear();
    return 0;
}

void TAdminKeySystemObject::ReadParameters() {
    const std::string station = StationAddress();
    const auto read = [&](const char* name, int defaultValue, int language, const char* caption,
                          const char* description) {
        return static_cast<int>(
            pGameDBSrv->ReadOrAddNumber(station, name, defaultValue, caption, description, language));
    };
    LoginsAllowed =
        read("UNSUCCESSFULL_LOGINS_ALLOWED", 8, PARAMETER_LANGUAGE, "Unsuccessfull logins allowed",
             "Koliko krat zaporedoma dovolimo napačen ključ. Potem zaklenemo sprejemanje za "
             "UNSUCCESSFULL_LOGINS_LOCK_TIME časa");
    LoginsLockTime =
        read("UNSUCCESSFULL_LOGINS_LOCK_TIME", 100, PARAMETER_LANGUAGE, "Unsuccessfull logins lock time",
             "Vrednost v sekundah. Za koliko časa blokiramo vstavljanje klučev, ko vstavimo nepoznan ključ "
             "več kot UNSUCCESSFULL_LOGINS_ALLOWED krat.");
    AttendantMaxPayin = read("ATTENDANT_MAX_PAYIN", 0, PARAMETER_LANGUAGE, "Attendant Payin Max",
                             "Največ koliko lahko attendant vplača z eno prijavo.");
    CloseMenuOnKeyOut = read("CLOSE_ADMIN_MENU_ON_KEY_OUT", 1, PARAMETER_LANGUAGE, "Close Menu On Key Out",
                             "Ali samodejno zapiramo admin menu, ko kljuc odstranimo.") != 0;
    KeepAuthenticatedDelay = static_cast<uint32_t>(
        read("ADMIN_KEEP_AUTHENTICATED_DELAY", 3500, DEFAULT_LANGUAGE, "Allow Payin After KeyOut Time",
             "How much time do we still allow execution of critical sections in Admin Menu after key "
             "out[miliseconds]."));
    std::string* code = keyboardCodes;
    for (const auto& key : KEYBOARD_KEYS) {
        *code = key.Code;
        pGameDBSrv->ReadOrAddParamPS(
            station, key.Parameter, nullptr, code, 0, key.Code, "Keyboard Attendant Key",
            "Code of the attendant key that this key of the keyboard stands for. Empty: none.",
            DEFAULT_LANGUAGE);
        ++code;
    }
}

void TAdminKeySystemObject::Log(unsigned level, const char* format, ...) const {
    FORMAT_ARGUMENTS(text, format);
    pApplication->WriteLog(LS_OPERATOR_ACTIVITY | level, text);
}

// He may have taken it out already.
std::string TAdminKeySystemObject::PayingKey() const {
    const TAdminKeyDescriptor& key = IsAuthenticated() ? currentKey : lastKey;
    const std::string number = key.Number > 0 ? std::to_string(key.Number) + " " : "";
    return "Key " + number + "(" + MaskedKeyCode(key.Code) + ")";
}

std::string TAdminKeySystemObject::MoneyText(long long credits) const {
    return MyUtils::currency2string(pGameClient->CreditToMoney(credits)) + " " +
           pApplication->GetParam("BILL_CURRENCY")->AsString();
}

// --- The list of keys

// A list with a gap would lock an attendant out, and an empty one lets everybody in.
bool TAdminKeySystemObject::ReadKeys() {
    auto params = pGameDBSrv->ReadParams(StationAddress(), "%KEY%");
    if (!params) {
        Log(LT_ERROR, "The attendant keys could not be read.");
        return false;
    }
    const auto text = [&](const std::string& name) { return (*params)[name].Text; };
    const auto number = [&](const std::string& name) { return static_cast<int>((*params)[name].Number); };
    std::vector<TAdminKeyDescriptor> stored;
    for (int i = 1; i <= PROGRAMMED_KEYS; ++i) {
        const std::string name = "KEY_" + std::to_string(i);
        TAdminKeyDescriptor key;
        key.Code = text(name + "_CODE");
        if (key.Code.empty()) continue;
        key.Number = i;
        key.Rights = text(name + "_RIGHTS");
        key.Description = text(name + "_DESC");
        const int priority = number(name + "_PRIORITY");
        if (key.Rights.empty() && priority > 0) {
            const TPriorityRights old = RightsOfPriority(priority);
            key.Rights = old.Rights;
            key.Description = old.Description;
        }
        key.Rights = WithMiniGameRights(std::move(key.Rights));
        key.CounterID = number(name + "_COUNTER_ID");
        stored.push_back(std::move(key));
    }
    for (int i = 0; i < OWNER_KEYS; ++i) {
        const std::string code = text("OWNER_KEY_" + std::to_string(i + 1) + "_CODE");
        if (!code.empty())
            stored.push_back({FIRST_OWNER_KEY + i, code, OWNER_RIGHTS, "OWNER KEY(C)", i == 0 ? 5 : 6});
    }
    Keys = std::move(stored);
    return areKeysRead = true;
}

int TAdminKeySystemObject::LoadKeys() {
    areKeysRead = false;
    if (!ReadKeys()) return -1;
    // A key that stays in the reader may have other rights by now. The internal keys are in no list.
    if (!IsInternalKey()) KeyIn(currentKey.Code);
    return 0;
}

int TAdminKeySystemObject::ProgramCurrentKey(int number, std::string rights, int counterId,
                                             std::string description) {
    const int result = ProgramKey(number, currentKey.Code, rights, counterId, description);
    if (result != 0) return result;
    currentKey.Number = number;
    currentKey.Rights = WithMiniGameRights(std::move(rights));
    currentKey.CounterID = counterId;
    currentKey.Description = std::move(description);
    return 0;
}

int TAdminKeySystemObject::ProgramKey(int number, std::string code, std::string rights, int counterId,
                                      std::string description) {
    if (!IsKeyCode(code)) return -1;
    const std::string wheel = pApplication->GetParam("RouletteIP")->AsString();
    const std::string user = pApplication->GetParam("PlaystationName")->AsString();
    const std::string name = "KEY_" + std::to_string(number);
    const auto store = [&](const char* part, std::optional<int64_t> value, const char* text) {
        return pGameDBSrv->_SetParam(wheel, user, name + part, value, text, nullptr, nullptr,
                                     DEFAULT_LANGUAGE, true) >= 0;
    };
    const int result = pGameDBSrv->InTransaction([&] {
        const bool isStored =
            store("_CODE", std::nullopt, code.c_str()) && store("_RIGHTS", std::nullopt, rights.c_str()) &&
            store("_DESC", std::nullopt, description.c_str()) && store("_COUNTER_ID", counterId, nullptr);
        return isStored ? 0 : -1;
    });
    LoadKeys();
    return result < 0 ? -1 : 0;
}

const TAdminKeyDescriptor* TAdminKeySystemObject::Find(int number) const {
    const auto found =
        std::find_if(Keys.begin(), Keys.end(), [number](const auto& key) { return key.Number == number; });
    if (found != Keys.end()) return &*found;
    return nullptr;
}

int TAdminKeySystemObject::GetKeyNumberByCode(std::string code) {
    for (const auto& key : Keys) {
        if (key.Code == code) return key.Number;
    }
    return UNKNOWN_KEY;
}

std::string TAdminKeySystemObject::GetRightsByKeyNumber(int number) {
    const auto* key = Find(number);
    return key ? key->Rights : "";
}

void TAdminKeySystemObject::_SetRightsByKeyNumber(int number, std::string rights) {
    for (auto& key : Keys) {
        if (key.Number != number) continue;
        key.Rights = std::move(rights);
        return;
    }
    if (currentKey.Number == number) currentKey.Rights = std::move(rights);
}

std::string TAdminKeySystemObject::GetCodeByKeyNumber(int number) {
    if (number == UNKNOWN_KEY) return currentKey.Number == UNKNOWN_KEY ? currentKey.Code : "";
    const auto* key = Find(number);
    return key ? key->Code : "";
}

std::string TAdminKeySystemObject::GetDescriptionByKeyNumber(int number) {
    if (number == UNKNOWN_KEY) return currentKey.Number == UNKNOWN_KEY ? currentKey.Description : "";
    const auto* key = Find(number);
    return key ? key->Description : "";
}

int TAdminKeySystemObject::GetCounterIDByKeyNumber(int number) {
    const auto* key = Find(number);
    return key ? key->CounterID : 0;
}

// --- What a key may do

bool TAdminKeySystemObject::IsInternalKey() const {
    return currentKey.Code == ROOT_KEY || currentKey.Code == ONE_USE_KEY;
}

bool TAdminKeySystemObject::IsAuthenticated() const {
    return currentKey.Number > 0 || (currentKey.Number == UNKNOWN_KEY && currentKey.Rights == ALL_RIGHTS);
}

bool TAdminKeySystemObject::IsKeyAuthenticatedAtTheMoment() {
    if (IsAuthenticated()) return true;
    // For good: the ticks come round again.
    if (platform::Ticks() - KeyOutTime > KeepAuthenticatedDelay) wasAuthenticated = false;
    return wasAuthenticated;
}

bool TAdminKeySystemObject::KeyHasPermissionFor(int right, int listIndex) {
    if (listIndex == 0) return IsKeyAuthenticatedAtTheMoment() && HasRight(currentKey.Rights, right);
    return listIndex > 0 && listIndex < GetProgrammedKeysCount() &&
           HasRight(Keys[static_cast<size_t>(listIndex)].Rights, right);
}

// --- Keys come and go

int TAdminKeySystemObject::KeyIn(const unsigned char* bytes, int lastIndex) {
    if (!bytes || lastIndex <= 0) return 0;
    if (currentKey.Number > 0) KeyOut();
    return KeyIn(KeyCode(bytes, lastIndex + 1));
}

int TAdminKeySystemObject::KeyIn(std::string code) {
    if (!Enabled || !IsKeyCode(code)) return -1;
    if (currentKey.Number > 0) KeyOut();
    ReadKeys();  // another station may have changed them

    if (code == ROOT_REQUEST) {
        currentKey = {INTERNAL_KEY, ROOT_KEY, ALL_RIGHTS, "RootKey", 6};
    } else if (code.compare(0, ONE_USE_REQUEST.size(), ONE_USE_REQUEST) == 0) {
        currentKey = {INTERNAL_KEY, ONE_USE_KEY, code.substr(ONE_USE_REQUEST.size()), "Single Access", 6};
    } else if (Keys.empty() && areKeysRead) {
        currentKey = {UNKNOWN_KEY, code, ALL_RIGHTS, "Master Key", 2};
        Log(LT_CRITICAL_INFO, "No keys are programmed. Key (%s) was assigned full permission.",
            MaskedKeyCode(code).c_str());
        return AcceptKey();
    } else {
        const auto known =
            std::find_if(Keys.begin(), Keys.end(), [&](const auto& key) { return key.Code == code; });
        if (known == Keys.end()) return RefuseUnknownKey(code);
        currentKey = *known;
    }
    Log(LT_CRITICAL_INFO, "Key %d (%s) was inserted.", currentKey.Number,
        MaskedKeyCode(currentKey.Code).c_str());
    return AcceptKey();
}

int TAdminKeySystemObject::AcceptKey() {
    UnknownKeyCount = 0;
    // What somebody has left is added to nothing. But who tries again may have booked it already.
    if (!unansweredPayin || currentKey.Code != lastKey.Code) ClearPayinMoneyValue();
    pApplication->GenerateAction(Action::OnAdminKeyIn, reinterpret_cast<intptr_t>(this));
    return 0;
}

int TAdminKeySystemObject::RefuseUnknownKey(const std::string& code) {
    currentKey = {UNKNOWN_KEY, code, UNKNOWN_KEY_RIGHTS, "User Key", -2};
    wasAuthenticated = false;  // the last key's time to spare isn't this one's
    ++UnknownKeyCount;
    if (LoginsAllowed == 0 || UnknownKeyCount < LoginsAllowed) {
        Log(LT_WARNING, "Unknown key inserted(%s).", MaskedKeyCode(code).c_str());
        return 1;
    }
    Disable();
    pApplication->RunOnceAfter(static_cast<uint32_t>(std::max(0, LoginsLockTime)) * 1000, this,
                               &TAppModule::Enable,
                               "TAdminKeySystemObject::Enable, UnsuccessfulLoginsLockTime*1000");
    Log(LT_WARNING,
        "Too many unknown administrator keys were detected. Key detection is disabled for %d seconds.",
        LoginsLockTime);
    UnknownKeyCount = 0;
    return 2;
}

int TAdminKeySystemObject::KeyOut() {
    const std::string code = MaskedKeyCode(currentKey.Code);
    if (currentKey.Number < 1)
        Log(LT_CRITICAL_INFO, "Unknown key removed(%s).", code.c_str());
    else
        Log(LT_CRITICAL_INFO, "Key %d(%s) removed.", currentKey.Number, code.c_str());
    if (IsAuthenticated()) {
        wasAuthenticated = !IsInternalKey();
        KeyOutTime = platform::Ticks();
    } else if (currentKey.Number != NO_KEY) {
        wasAuthenticated = false;  // its rights are shown from now on
    }
    if (currentKey.Number != NO_KEY) lastKey = currentKey;
    currentKey.Number = NO_KEY;
    currentKey.Code = "NO_KEY";
    currentKey.Description.clear();
    pApplication->GenerateAction(Action::OnAdminKeyOut, reinterpret_cast<intptr_t>(this));
    if (CloseMenuOnKeyOut)
        pApplication->GenerateAction(Action::HideAdminMenu, reinterpret_cast<intptr_t>(this));
    return 0;
}

void TAdminKeySystemObject::OnOpenAdminMenuWithFullAccessRequest() {
    KeyIn(ROOT_REQUEST);
}

// The closing may be that for the last key, and the menu be open again for this one.
void TAdminKeySystemObject::OnAttendanMenuClose() {
    auto* screen = pApplication->FindModule<TSystemGUI>("GUI1");
    if (IsInternalKey() && !(screen && screen->IsAttendantMenuOpen())) KeyOut();
}

int TAdminKeySystemObject::Ioctl(unsigned code, intptr_t data) {
    if (code != AIOCTL_HANDLE_SDL_EVENT || !data) return 0;
    const auto& event = *reinterpret_cast<const SDL_Event*>(data);
    // On a slow line the stakes would come too late, and the ball be void for the whole wheel.
    if (IsKeyIn(event) && pGameClient->AreBetsClosing()) {
        waitingKey = event;
        pApplication->RunOnceAfter(KEY_WAITS_MS, this, &TAdminKeySystemObject::TakeWaitingKey,
                                   "TAdminKeySystemObject::TakeWaitingKey, 100");
        return 1;
    }
    if (event.type == SDL_KEYDOWN) return OnKeyboard(event.key.keysym.sym);
    if (event.type != SDL_USEREVENT) return 0;
    if ((event.user.code & EVENT_USER_KEY_IN) == EVENT_USER_KEY_IN)
        return OnKeyRead(static_cast<int>(reinterpret_cast<intptr_t>(event.user.data1)));
    if ((event.user.code & EVENT_USER_KEY_OUT) != EVENT_USER_KEY_OUT) return 0;
    KeyOut();
    return 1;
}

void TAdminKeySystemObject::TakeWaitingKey() {
    if (const auto event = std::exchange(waitingKey, std::nullopt))
        Ioctl(AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&*event));
}

int TAdminKeySystemObject::OnKeyboard(int key) {
    if (key == SDLK_F2) {
        waitingKey.reset();
        KeyOut();
        pHID->Beep(BEEP_KEY_OUT);
        return 1;
    }
    const std::string* code = keyboardCodes;
    for (const auto& known : KEYBOARD_KEYS) {
        if (known.Key == key && KeyIn(*code) == 0) {
            pHID->Beep(BEEP_KEY_IN);
            return 1;
        }
        ++code;
    }
    return 0;
}

int TAdminKeySystemObject::OnKeyRead(int length) {
    unsigned char identity[LONGEST_IDENTITY] = {};
    int read = 0;
    if (pHID->GetKeyCode(&read, identity) != 0 || read != length) return -1;
    const int result = KeyIn(identity, IDENTITY_BYTES - 1);
    if (result == 0) pHID->Beep(BEEP_KEY_IN);
    if (result == 1) {
        pHID->Beep(BEEP_UNKNOWN_KEY);
        pHID->Beep(0);
    }
    return 1;
}

// --- Money that an attendant pays out

int TAdminKeySystemObject::ClearPayoutCredit() {
    PayoutCredit = PayoutCreditC = PayoutCreditP = restoredCashable = 0;
    unansweredPayout.reset();
    return 0;
}

int TAdminKeySystemObject::IncPayoutCredit(int credits) {
    const int balance = pGameClient->GetPlayerPayoutBalance(false);
    if (credits == -1) {
        PayoutCredit = balance;
        return 0;
    }
    if (0LL + PayoutCredit + credits > balance) return -1;
    PayoutCredit += credits;
    return 0;
}

// A hand pay has locked the station. Without one the game goes on, and what lies on the table stays there.
int TAdminKeySystemObject::PayableCredit() const {
    return HandpayMode ? pGameClient->GetPlayerPayoutBalance(false) : pGameClient->GetClientPlayCredit();
}

// While nobody knows whether the last try was booked it is still this payment, whatever the balance says.
int TAdminKeySystemObject::PreparePayoutCredit() {
    if (PayoutCredit <= 0 || unansweredPayout) return 0;
    pGameClient->_getClientCredit();
    const int payable = std::min(PayoutCredit, PayableCredit());
    const int cashFirst = std::min(restoredCashable, pGameClient->GetClientCashableCredit());
    PayoutCreditP =
        std::clamp(pGameClient->GetClientRestrictedPlayableCredit(), 0, std::max(0, payable - cashFirst));
    PayoutCreditC =
        std::clamp(pGameClient->GetClientCashableCredit(), 0, std::max(0, payable - PayoutCreditP));
    return 0;
}

// After a power cut the database may be away, too: it is asked until it answers.
int TAdminKeySystemObject::GetUnconfirmedHandpay() {
    if (unconfirmedHandpay) return *unconfirmedHandpay;
    const TParamAnswer note = pGameDBSrv->ReadParam(StationAddress(), WAITING_HANDPAY);
    if (!note.Answered) return 0;
    unconfirmedHandpay = static_cast<int>(note.Number);
    paidInBefore = note.Text;
    if (note.Number != 0)
        Log(LT_WARNING, "A hand pay of %d credits was not confirmed when the station ended.",
            *unconfirmedHandpay);
    return *unconfirmedHandpay;
}

// Whoever has handed it over just before the power went would pay it twice. One that nobody has read of yet
// stands there again when the next hand pay has ended.
bool TAdminKeySystemObject::NoteHandpay(int credits) {
    const int unread = GetUnconfirmedHandpay();
    const bool isBack = credits == 0 && unread != 0;
    const std::string paidIn = isBack ? paidInBefore : PaidInSoFar();
    return unconfirmedHandpay &&
           pGameDBSrv->_SetParam(StationAddress(), "", WAITING_HANDPAY, isBack ? unread : credits,
                                 paidIn.c_str(), "Waiting hand pay",
                                 "Credits that nobody has confirmed yet. Written by the station.",
                                 DEFAULT_LANGUAGE, false) >= 0;
}

std::string TAdminKeySystemObject::PaidInSoFar() {
    const auto credits = StoredCounter(LIFETIME_COUNTER_IN);
    return credits ? std::to_string(*credits) : "";
}

bool TAdminKeySystemObject::MayBePaidAlready() {
    // What his last try has booked all the same is told at the next one here.
    if (HandpayMode && unansweredPayout &&
        StoredCounter(unansweredPayout->Counter) != unansweredPayout->Before)
        return true;
    if (GetUnconfirmedHandpay() == 0) return false;
    const std::string paidIn = PaidInSoFar();
    return paidIn.empty() || paidIn == paidInBefore;  // while nobody can tell it may be the same player
}

void TAdminKeySystemObject::ForgetUnconfirmedHandpay() {
    unconfirmedHandpay = 0;
    if (!HandpayMode) NoteHandpay(0);
}

int TAdminKeySystemObject::StartHandPay(const std::string&, intptr_t credits, intptr_t) {
    pGameClient->_getClientCredit();
    const int balance = pGameClient->GetPlayerPayoutBalance(false);
    if (balance == 0) {
        const int lock = pGameClient->GetClientLock();
        if (!HandpayMode && (lock == LOCK_HANDPAY_PENDING || lock == LOCK_HANDPAY_REQUESTED))
            pGameClient->UnlockClient();
        return 0;
    }
    if (!HandpayMode) ClearPayoutCredit();
    IncPayoutCredit(credits != 0 ? static_cast<int>(credits) : balance);
    pApplication->WriteLog(LS_SYSTEM | LT_INFO, "Entering HANDPAY MODE: " + MoneyText(PayoutCredit));
    HandpayMode = true;
    NoteHandpay(PayoutCredit);
    PreparePayoutCredit();
    return pGameClient->LockClient(LOCK_HANDPAY_PENDING);
}

// What a machine failed to pay in cash is handed over in cash, whatever restricted credit there is.
void TAdminKeySystemObject::OnCashableCreditsRestored(const std::string&, intptr_t credits, intptr_t) {
    if (!HandpayMode) return;
    restoredCashable += static_cast<int>(credits);
    PreparePayoutCredit();
}

// Unlocked instead of paid: the credits stay with the player.
void TAdminKeySystemObject::OnClientUnlock() {
    if (!HandpayMode || pGameClient->GetClientLock() == LOCK_HANDPAY_PENDING) return;
    pApplication->GenerateAction(Action::OnAttendantHandpayCanceled, PayoutCreditC + PayoutCreditP);
    HandpayMode = false;
    NoteHandpay(0);
    ClearPayoutCredit();
}

void TAdminKeySystemObject::EndPayout() {
    if (std::exchange(HandpayMode, false) && PayoutCredit != 0) NoteHandpay(0);
    if (!IsMachinePaying(pGameClient->GetClientLock())) pGameClient->UnlockClient();
    ClearPayoutCredit();
}

std::optional<int64_t> TAdminKeySystemObject::StoredCounter(int counter) {
    int64_t value = 0;
    const int result = pGameDBSrv->GetCounter(StationAddress(), counter, &value, nullptr);
    return result == RET_OK || result == RET_NO_ACCOUNT ? std::optional(value) : std::nullopt;
}

// In the transaction that moves the credits: an attendant's till is settled by these counters.
int TAdminKeySystemObject::BookCounted(int kindCounter, int tillCounter,
                                       std::optional<TUnanswered>& unanswered,
                                       const std::function<int()>& move) {
    auto* counterSystem = pApplication->FindModule<TCounterSystem>("CounterSystem1");
    const auto count = [&](long long credits) {
        if (!counterSystem) return RET_OK;
        const auto before = StoredCounter(tillCounter);
        if (!before) return RET_TRANSACTION_ERROR;
        for (const int counter : {kindCounter, tillCounter})
            if (counterSystem->IncrementCounter(counter, credits) != 0) return RET_TRANSACTION_ERROR;
        if (kindCounter == COUNTER_HANDPAY_CREDITS && !NoteHandpay(PayoutCredit - static_cast<int>(credits)))
            return RET_TRANSACTION_ERROR;
        unanswered = {tillCounter, *before, credits};
        return RET_OK;
    };
    const int result = pGameClient->BookTogether(count, move);
    if (result == 0) {
        unanswered.reset();
    } else if (unanswered) {
        untold.push_back(*unanswered);
        LookAgainSoon();
    }
    return result;
}

void TAdminKeySystemObject::LookAgainSoon() {
    if (!pApplication->IsTimedTaskValid(nextLook))
        nextLook = pApplication->RunOnceAfter(NEXT_LOOK_MS, this, &TAdminKeySystemObject::LookAgain,
                                              "TAdminKeySystemObject::LookAgain, 1000");
}

void TAdminKeySystemObject::LookAgain() {
    nextLook = nullptr;
    if (!TellWhatWasBooked()) LookAgainSoon();
}

// An attendant who has seen an error may leave without a second try.
bool TAdminKeySystemObject::TellWhatWasBooked() {
    constexpr int PAID_IN = 763, PAID_OUT = 764;
    const auto tell = [this](const TUnanswered& payment) {
        const auto now = StoredCounter(payment.Counter);
        if (!now) return false;
        if (*now <= payment.Before) return true;
        Log(LT_WARNING, "The payment of %lld credits that was shown as failed had been booked.",
            payment.Credits);
        pGameClient->_getClientCredit();
        if (auto* screen = pApplication->FindModule<TSystemGUI>("GUI1"))
            screen->ShowMessage("", MoneyText(payment.Credits), "", BOOKED_MS,
                                payment.Counter == COUNTER_ATTENDANT_CREDITS_IN ? PAID_IN : PAID_OUT, 0, 0);
        return true;
    };
    untold.erase(std::remove_if(untold.begin(), untold.end(), tell), untold.end());
    return untold.empty();
}

// The credits that the last try did book, though it failed. Nothing while the database can't tell.
std::optional<long long> TAdminKeySystemObject::Settle(std::optional<TUnanswered>& unanswered) {
    if (!unanswered) return 0;
    const auto now = StoredCounter(unanswered->Counter);
    if (!now) return std::nullopt;
    const long long booked = *now > unanswered->Before ? unanswered->Credits : 0;
    unanswered.reset();
    return booked;
}

// What was paid is taken off the prepared part; the credits that were booked.
int TAdminKeySystemObject::PayOutPart(int mcid, int& credits) {
    const int counter = HandpayMode ? COUNTER_HANDPAY_CREDITS : COUNTER_KEY_CREDITS_OUT;
    const auto pay = [&] { return pGameClient->PayOUT(mcid, credits, 0); };
    if (credits <= 0 || unansweredPayout) return 0;
    if (BookCounted(counter, COUNTER_ATTENDANT_CREDITS_OUT, unansweredPayout, pay) != 0) return 0;
    const int paid = credits;
    PayoutCredit -= paid;
    credits = 0;
    return paid;
}

int TAdminKeySystemObject::Commit(const std::string& payer) {
    if (!Enabled) return -1;
    if (PayoutCredit <= 0) {
        if (HandpayMode) EndPayout();
        return 0;
    }
    const auto booked = TellWhatWasBooked() ? Settle(unansweredPayout) : std::nullopt;
    if (!booked) return -1;
    int paid = static_cast<int>(*booked);
    if (paid > 0) {
        PayoutCredit -= paid;
        restoredCashable = std::max(0, restoredCashable - paid);
        PayoutCreditC = PayoutCreditP = 0;
        PreparePayoutCredit();
    }
    // The game that ran when a hand pay began has taken its bets from the restricted credit first.
    if (HandpayMode && (PayoutCreditP > pGameClient->GetClientRestrictedPlayableCredit() ||
                        PayoutCreditC > pGameClient->GetClientCashableCredit()))
        PreparePayoutCredit();
    // Since it was prepared the credits may have been bet, or promised to a machine.
    if (HandpayMode || (PayoutCreditC + PayoutCreditP <= PayableCredit() &&
                        !IsMachinePaying(pGameClient->GetClientLock()))) {
        const int cash = PayOutPart(MCID_KEY_CASHABLE, PayoutCreditC);
        restoredCashable = std::max(0, restoredCashable - cash);
        paid += cash + PayOutPart(MCID_KEY_PLAYABLE, PayoutCreditP);
    }
    if (paid > 0) {
        Log(LT_CRITICAL_INFO, "%s: %s of %s.", payer.c_str(), HandpayMode ? "hand pay" : "payout",
            MoneyText(paid).c_str());
        pApplication->GenerateAction(HandpayMode ? Action::OnAttendantHandpayDone : "OnAttendantPayout",
                                     paid);
    }
    if (PayoutCreditC > 0 || PayoutCreditP > 0) return -1;
    EndPayout();
    return 0;
}

int TAdminKeySystemObject::PayoutCancel() {
    if (PayoutCredit == 0) {
        if (HandpayMode) EndPayout();
        return 0;
    }
    if (PayoutCreditC == 0 || PayoutCreditP != 0) return 0;
    pApplication->GenerateAction(
        HandpayMode ? Action::OnAttendantHandpayCanceled : Action::OnAttendantCancelPayout, PayoutCreditC);
    EndPayout();
    return 0;
}

// --- Money that an attendant pays in

int TAdminKeySystemObject::ClearPayinMoneyValue() {
    PayinMoney = 0;
    unansweredPayin.reset();
    return 0;
}

int TAdminKeySystemObject::IncPayinMoneyValue(double money) {
    PayinMoney += money;
    if (AttendantMaxPayin > 0) PayinMoney = std::min(PayinMoney, static_cast<double>(AttendantMaxPayin));
    return 0;
}

int TAdminKeySystemObject::PayinCommit() {
    if (!Enabled || !IsKeyAuthenticatedAtTheMoment()) return -1;
    const auto booked = TellWhatWasBooked() ? Settle(unansweredPayin) : std::nullopt;
    if (!booked) return -1;
    const auto tell = [this](long long credits) {
        Log(LT_CRITICAL_INFO, "%s: payin of %s.", PayingKey().c_str(), MoneyText(credits).c_str());
        pApplication->GenerateAction("OnAttendantPayin", static_cast<intptr_t>(credits));
    };
    if (*booked > 0) {
        tell(*booked);
        PayinMoney -= triedPayinMoney;
        if (!(PayinMoney > 0)) return 0;
    }
    triedPayinMoney = PayinMoney;
    const auto pay = [&] { return pGameClient->PayIN(MCID_KEY_CASHABLE, PayinMoney, 1, nullptr, false); };
    if (!(PayinMoney > 0) ||
        BookCounted(COUNTER_KEY_CREDITS_IN, COUNTER_ATTENDANT_CREDITS_IN, unansweredPayin, pay) != 0)
        return -1;
    tell(pGameClient->MoneyToCredit(PayinMoney));
    return 0;
}
