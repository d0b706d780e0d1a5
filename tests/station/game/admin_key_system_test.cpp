#include <gtest/gtest.h>

#include <map>

#include "platform/clock.h"
#include "station/game/keys/admin_key_system_object.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/game/trial_game.h"

namespace {

constexpr char KEY[] = "12-34-56-78-90-12-34";
constexpr char OTHER_KEY[] = "99-34-56-78-90-12-34";

class TKeyDatabase : public TTrialDatabase {
public:
    std::map<std::string, std::string> Texts;
    bool HidesCounters = false;

    int GetCounter(const std::string& ip, int id, int64_t* value, std::string* date) override {
        return HidesCounters ? -4 : TTrialDatabase::GetCounter(ip, id, value, date);
    }
    int _GetParamForIP(const std::string& ip, const std::string& name, int64_t* number, std::string* text,
                       std::string* caption, std::string* description, int language) override {
        if (text) *text = Texts[name];
        return TTrialDatabase::_GetParamForIP(ip, name, number, text, caption, description, language);
    }
    int ReadOrAddParamPS(const std::string& ip, const std::string& name, int64_t* number, std::string* text,
                         int64_t defaultNumber, const char* defaultText, const char* caption,
                         const char* description, int language) override {
        if (text && Texts.count(name)) *text = Texts[name];
        return number ? TTrialDatabase::ReadOrAddParamPS(ip, name, number, text, defaultNumber, defaultText,
                                                         caption, description, language)
                      : 0;
    }
    std::optional<std::map<std::string, TParamAnswer>> ReadParams(const std::string& ip,
                                                                  const std::string& pattern) override {
        if (Unreachable) return std::nullopt;
        auto params = TTrialDatabase::ReadParams(ip, pattern);
        for (const auto& [name, text] : Texts) (*params)[name].Text = text;
        return params;
    }
    int _SetParam(const std::string&, const std::string&, const std::string& name,
                  std::optional<int64_t> number, const char* text, const char*, const char*, int,
                  bool) override {
        if (number) Parameters[name] = *number;
        if (text) Texts[name] = text;
        return 0;
    }
};

class TPayingClient : public IdleGameClient {
public:
    int Cashable = 0, Playable = 0, Lock = 0;
    std::map<int, int> Refuses;  // by conversion id
    double PaidIn = 0;
    std::function<int()> Commit = [] { return 0; };

    int GetPlayerPayoutBalance(bool) override { return Cashable + Playable; }
    int GetClientCashableCredit() override { return Cashable; }
    int GetClientRestrictedPlayableCredit() override { return Playable; }
    int LockClient(short code) override { return Lock = code, 0; }
    int UnlockClient() override { return Lock = 0; }
    int GetClientLock() override { return Lock; }
    int PayOUT(int id, long credits, int) override {
        int& account = id == MCID_KEY_CASHABLE ? Cashable : Playable;
        if (Refuses[id] || credits > account) return -2;
        account -= static_cast<int>(credits);
        const int joined = RunJoinedSteps(credits);
        return joined != 0 ? joined : Commit();
    }
    int PayIN(int, double money, int, long*, bool) override {
        PaidIn += money;
        const int joined = RunJoinedSteps(100 * money);
        return joined != 0 ? joined : Commit();
    }
};

class AttendantKeys : public testing::Test {
protected:
    AttendantKeys() {
        platform::TakeOverClock();
        application.SetParam("ClientIP", TRIAL_STATION);
        database.Init(&application, "GameDBSrv1", nullptr);
        client.Init(&application, "GameClient1", nullptr);
        counters.Init(&application, "CounterSystem1", nullptr);
        hid.Init(&application, "HID1", nullptr);
        for (const char* action : {"OnAdminKeyIn", "OnAttendantHandpayDone", "OnAttendantPayin"})
            application.AddActionListener(action, this, &AttendantKeys::OnAction);
    }
    ~AttendantKeys() override { platform::ReleaseClock(); }

    void Load(std::map<std::string, std::string> texts = {}, std::map<std::string, int64_t> numbers = {}) {
        database.Texts = std::move(texts);
        database.Parameters = std::move(numbers);
        ASSERT_EQ(keys.Init(&application, "AdminKeySystem1", brix2::LOAD_NOW), 0);
    }
    void OnAction(const std::string& name, intptr_t data, intptr_t) { told[name] = data; }
    void Wait(uint32_t milliseconds) {
        platform::AdvanceClock(milliseconds);
        application.Poll();
    }
    int Press(SDLKey key) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = key;
        return keys.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event));
    }

    TTrialApplication application;
    TKeyDatabase database;
    TPayingClient client;
    TTrialCounters counters{database};
    IdleInputDevices hid;
    TAdminKeySystemObject keys;
    std::map<std::string, intptr_t> told;
};

TEST_F(AttendantKeys, AnyKeyOpensAStationWithoutKeys) {
    Load();
    EXPECT_EQ(keys.KeyIn("0-0-0-0-0-0-0"), -1);
    EXPECT_EQ(keys.KeyIn(KEY), 0);
    EXPECT_TRUE(keys.KeyHasPermissionFor(0, 0));
    EXPECT_TRUE(keys.IsKeyAuthenticatedAtTheMoment());
    database.Unreachable = true;
    EXPECT_EQ(keys.KeyIn(OTHER_KEY), 0) << "it had none when it was last asked";
}

TEST_F(AttendantKeys, GiveTheRightsThatWereProgrammed) {
    const std::string rights = "yn" + std::string(53, 'y');
    Load({{"KEY_3_CODE", KEY}, {"KEY_3_RIGHTS", rights}, {"KEY_4_CODE", OTHER_KEY}}, {{"KEY_4_PRIORITY", 7}});
    EXPECT_EQ(keys.KeyIn(KEY), 0);
    EXPECT_EQ(keys.GetCurrentKeyNumber(), 3);
    EXPECT_TRUE(keys.KeyHasPermissionFor(0, 0));
    EXPECT_FALSE(keys.KeyHasPermissionFor(1, 0));
    EXPECT_FALSE(keys.KeyHasPermissionFor(55, 0));
    EXPECT_EQ(keys.KeyIn(OTHER_KEY), 0);
    EXPECT_EQ(keys.GetCurrentKeyDescription(), "KEY LOAD ERROR");
    EXPECT_FALSE(keys.KeyHasPermissionFor(0, 0));

    std::string allThatCanBeGiven = "n" + std::string(44, 'y');
    for (const int right : {31, +RIGHT_MINI_GAME, +RIGHT_BONUS_SPIN_SETUP, +RIGHT_MINI_GAME_SETTINGS})
        allThatCanBeGiven[right] = 'n';
    EXPECT_EQ(keys.ProgramCurrentKey(4, allThatCanBeGiven, 2, "Owner"), 0);
    EXPECT_TRUE(keys.KeyHasPermissionFor(RIGHT_MINI_GAME, 0));
    EXPECT_TRUE(keys.KeyHasPermissionFor(RIGHT_MINI_GAME_SETTINGS, 0));

    EXPECT_EQ(keys.ProgramKey(5, "0-0-0-0-0", rights, 0, "nobody"), -1);
    EXPECT_EQ(keys.ProgramKey(4, OTHER_KEY, rights, 2, "Anna"), 0);
    EXPECT_TRUE(keys.KeyHasPermissionFor(0, 0)) << "the key in the reader has its new rights at once";

    database.Texts.erase("KEY_4_CODE");
    EXPECT_EQ(keys.KeyIn(OTHER_KEY), 1) << "another station has deleted it";
}

TEST_F(AttendantKeys, KeysThatCanNotBeReadAreNotMissing) {
    database.Unreachable = true;
    Load({{"KEY_1_CODE", KEY}, {"KEY_1_RIGHTS", ALL_RIGHTS}});
    EXPECT_NE(keys.KeyIn(OTHER_KEY), 0);
    EXPECT_FALSE(keys.IsKeyAuthenticatedAtTheMoment());
    database.Unreachable = false;
    EXPECT_EQ(keys.KeyIn(KEY), 0);
    EXPECT_EQ(keys.GetCurrentKeyNumber(), 1) << "each key that comes tries again";
    keys.KeyOut();

    database.Unreachable = true;
    EXPECT_EQ(keys.ProgramKey(2, OTHER_KEY, ALL_RIGHTS, 0, "Anna"), -1);
    EXPECT_EQ(keys.LoadKeys(), -1);
    EXPECT_EQ(keys.KeyIn(OTHER_KEY), 1);
    EXPECT_EQ(keys.KeyIn(KEY), 0);
    EXPECT_EQ(keys.GetCurrentKeyNumber(), 1);
}

// Nobody gets in with an unknown key, neither at once nor by pulling it or by trying many.
TEST_F(AttendantKeys, RefuseWhomTheyDontKnow) {
    Load({{"KEY_1_CODE", KEY}, {"KEY_1_RIGHTS", ALL_RIGHTS}});
    for (int i = 1; i < 8; ++i) EXPECT_EQ(keys.KeyIn(OTHER_KEY), 1);
    EXPECT_FALSE(keys.KeyHasPermissionFor(1, 0)) << "though the key's text has this right";
    keys.KeyOut();
    EXPECT_FALSE(keys.IsKeyAuthenticatedAtTheMoment());
    EXPECT_EQ(keys.KeyIn(OTHER_KEY), 2);
    EXPECT_EQ(keys.KeyIn(KEY), -1) << "the lock-out lasts";
    Wait(100001);
    EXPECT_EQ(keys.KeyIn(KEY), 0);

    keys.KeyOut();
    Wait(3000);
    EXPECT_TRUE(keys.IsKeyAuthenticatedAtTheMoment()) << "what was begun may be finished";
    Wait(1000);
    EXPECT_FALSE(keys.IsKeyAuthenticatedAtTheMoment());
    keys.IncPayinMoneyValue(50);
    EXPECT_EQ(keys.PayinCommit(), -1);
    EXPECT_EQ(client.PaidIn, 0);
}

TEST_F(AttendantKeys, KeyboardStandsForAKeyUnlessSwitchedOff) {
    Load({{"KEYBOARD_KEY_F8_CODE", ""}});
    EXPECT_EQ(Press(SDLK_F8), 0);
    EXPECT_EQ(Press(SDLK_F1), 1);
    EXPECT_TRUE(keys.IsKeyAuthenticatedAtTheMoment());
    EXPECT_EQ(Press(SDLK_F2), 1);
    EXPECT_EQ(keys.GetCurrentKeyCode(), "NO_KEY");
}

TEST_F(AttendantKeys, HandPayBooksWhatWasPaidAndKeepsTheRest) {
    Load();
    client.Cashable = 20;
    client.Playable = 4;
    keys.StartHandPay("DoHandpay", 10, 0);
    EXPECT_EQ(client.Lock, LOCK_HANDPAY_PENDING);
    EXPECT_EQ(keys.GetPayoutCreditP(), 4);
    EXPECT_EQ(keys.GetPayoutCreditC(), 6);
    const int64_t& noted = database.Parameters["HANDPAY_WAITING"];  // for the next start
    EXPECT_EQ(noted, 10);

    client.Refuses[MCID_KEY_PLAYABLE] = 1;
    EXPECT_EQ(keys.HandpayCommit(), -1);
    for (const int id : {504, 701})
        EXPECT_EQ(counters.GetCounter(id, nullptr, true), 6) << "with the credits";
    application.Poll();
    EXPECT_EQ(told["OnAttendantHandpayDone"], 6);
    EXPECT_EQ(client.Lock, LOCK_HANDPAY_PENDING);
    EXPECT_EQ(noted, 4);

    client.Refuses.clear();
    EXPECT_EQ(keys.HandpayCommit(), 0);
    application.Poll();
    EXPECT_EQ(told["OnAttendantHandpayDone"], 4);
    EXPECT_EQ(client.Lock, LOCK_NONE);
    EXPECT_EQ(client.GetPlayerPayoutBalance(false), 14);
    EXPECT_FALSE(keys.isHandpayInsteadOfPayout());
    EXPECT_EQ(noted, 0);

    keys.StartHandPay("DoHandpay", 10, 0);
    client.Lock = LOCK_NONE;
    application.GenerateAction("OnClientUnlock");
    application.Poll();
    EXPECT_EQ(noted, 0) << "it was called off";
}

// Nor is it lost to a new one.
TEST_F(AttendantKeys, AnUnconfirmedHandPayIsToldAsSoonAsTheDatabaseAnswers) {
    database.Unreachable = true;
    Load({}, {{"HANDPAY_WAITING", 10}});
    client.Cashable = 20;
    keys.StartHandPay("DoHandpay", 20, 0);
    EXPECT_EQ(keys.GetUnconfirmedHandpay(), 0);
    database.Unreachable = false;
    EXPECT_EQ(keys.GetUnconfirmedHandpay(), 10);
    keys.StartHandPay("DoHandpay", 20, 0);
    EXPECT_EQ(keys.GetUnconfirmedHandpay(), 10);
}

TEST_F(AttendantKeys, AnUnconfirmedHandPayMayBePaidUntilAnotherPlayerIsKnown) {
    Load({{"HANDPAY_WAITING", "0"}}, {{"HANDPAY_WAITING", 10}});
    client.Cashable = 10;
    database.HidesCounters = true;
    EXPECT_TRUE(keys.MayBePaidAlready());
    database.HidesCounters = false;
    EXPECT_TRUE(keys.MayBePaidAlready());
    client.Cashable = 9;
    EXPECT_TRUE(keys.MayBePaidAlready()) << "he has played on, and lost";
    counters.IncrementCounter(LIFETIME_COUNTER_IN, 10);
    EXPECT_FALSE(keys.MayBePaidAlready());
}

// An attendant who has seen his try fail may order it from elsewhere.
TEST_F(AttendantKeys, AHandPayWhoseAnswerWasLostMayBePaidAlreadyIfItWasBooked) {
    Load();
    for (const bool isBooked : {false, true}) {
        client.Cashable = 10;
        client.Commit = [&, before = database.Now] {
            if (!isBooked) database.Now = before;
            if (!isBooked) client.Cashable = 10;
            return -1;
        };
        keys.StartHandPay("DoHandpay", 0, 0);
        EXPECT_EQ(keys.HandpayCommit(), -1);
        EXPECT_EQ(keys.MayBePaidAlready(), isBooked);
        client.Commit = [] { return 0; };
        EXPECT_EQ(keys.HandpayCommit(), 0);
        EXPECT_EQ(client.Cashable, 0);
    }
}

TEST_F(AttendantKeys, AnUnreadHandPayOutlivesTheNextOne) {
    Load({{"HANDPAY_WAITING", "0"}}, {{"HANDPAY_WAITING", 10}});
    client.Cashable = 10;
    keys.StartHandPay("DoHandpay", 0, 0);
    client.Lock = LOCK_NONE;
    application.GenerateAction("OnClientUnlock");
    application.Poll();
    EXPECT_EQ(database.Parameters["HANDPAY_WAITING"], 10);
    keys.ForgetUnconfirmedHandpay();
    EXPECT_EQ(database.Parameters["HANDPAY_WAITING"], 0);
}

TEST_F(AttendantKeys, HandPayCanBeConfirmedAfterTheRunningGameHasTakenItsBets) {
    Load();
    client.Cashable = 20;
    client.Playable = 4;
    keys.StartHandPay("DoHandpay", 10, 0);
    client.Playable = 1;
    EXPECT_EQ(keys.HandpayCommit(), 0);
    EXPECT_EQ(client.Lock, LOCK_NONE);
    EXPECT_EQ(client.GetPlayerPayoutBalance(false), 11);
}

TEST_F(AttendantKeys, WhatAHopperLeftUnpaidIsHandedOverInCash) {
    Load();
    client.Cashable = 20;
    client.Playable = 30;
    application.GenerateAction("DoHandpay", 10);
    application.GenerateAction("OnCashableCreditsRestored", 10);
    application.Poll();
    EXPECT_EQ(keys.HandpayCommit(), 0);
    EXPECT_EQ(client.Cashable, 10);
    EXPECT_EQ(client.Playable, 30);
}

TEST_F(AttendantKeys, NothingToPayLocksNobody) {
    Load();
    client.Lock = LOCK_HANDPAY_PENDING;
    keys.StartHandPay("DoHandpay", 0, 0);
    EXPECT_EQ(client.Lock, LOCK_NONE);
}

TEST_F(AttendantKeys, PayInUpToTheAttendantsLimit) {
    Load({}, {{"ATTENDANT_MAX_PAYIN", 100}});
    keys.KeyIn(KEY);
    keys.IncPayinMoneyValue(80);
    keys.IncPayinMoneyValue(50);
    EXPECT_EQ(keys.PayinCommit(), 0);
    EXPECT_EQ(client.PaidIn, 100);
    for (const int id : {500, 700})
        EXPECT_EQ(counters.GetCounter(id, nullptr, true), 10000) << "with the credits";
}

TEST_F(AttendantKeys, AKeyFindsNoPayInThatTheLastOneHasLeft) {
    Load();
    keys.KeyIn(KEY);
    keys.IncPayinMoneyValue(50);
    keys.KeyOut();
    keys.KeyIn(OTHER_KEY);
    keys.IncPayinMoneyValue(20);
    EXPECT_EQ(keys.PayinCommit(), 0);
    EXPECT_EQ(client.PaidIn, 20);
}

// The database was lost at its end, and may have booked it all the same.
TEST_F(AttendantKeys, APayInThatIsTriedAgainIsThatOfItsKeyAlone) {
    Load();
    for (const bool isBooked : {true, false}) {
        for (const bool isSameKey : {true, false}) {
            client.PaidIn = 0;
            client.Commit = [&, before = database.Now] {
                if (!isBooked) database.Now = before;
                if (!isBooked) client.PaidIn = 0;
                return -1;
            };
            keys.KeyIn(KEY);
            keys.IncPayinMoneyValue(50);
            EXPECT_EQ(keys.PayinCommit(), -1);
            client.Commit = [] { return 0; };
            keys.KeyOut();
            keys.KeyIn(isSameKey ? KEY : OTHER_KEY);
            if (!isSameKey) keys.IncPayinMoneyValue(20);
            EXPECT_EQ(keys.PayinCommit(), 0);
            EXPECT_EQ(client.PaidIn, isSameKey ? 50 : isBooked ? 70 : 20) << isBooked;
            keys.ClearPayinMoneyValue();
            keys.KeyOut();
        }
    }
}

}  // namespace
