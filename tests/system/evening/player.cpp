#include "tests/system/evening/player.h"

namespace evening {

void Player::Act() {
    const std::lock_guard seat(cabinet.Seat);
    const Sight sight = cabinet.Look();
    if (mood == Mood::Resting || sight.IsKeyIn) return;
    if (Now() > nextFeed) Feed();
    if (sight.BetsOpened != std::exchange(lastOpening, sight.BetsOpened)) {
        isLeaving = mood == Mood::Lively && dice.OneIn(3);
        if (!isLeaving) Bet();
    } else if (sight.AreBetsOpen && !isLeaving && dice.OneIn(15)) {
        Bet();
    }
    if (!isLeaving) return Cheat();
    if (mood == Mood::Lively && dice.OneIn(10)) Press(cabinet.Display.CashOut);
}

void Player::Press(Point place, bool placesManyChips) {
    cabinet.Press(place, placesManyChips);
    Pause(120);
}

void Player::Feed() {
    nextFeed = Now() + dice.Between(2, 12) * SECOND;
    constexpr int COIN_CHANNELS[] = {3, 5, 6};
    if (dice.OneIn(3)) {
        cabinet.Bills().InsertBill(dice.Between(1, 3));
    } else if (cabinet.CoinBoard) {
        cabinet.CoinBoard->InsertCoin(dice.Among(COIN_CHANNELS));
    } else if (dice.OneIn(2)) {
        cabinet.InsertTicket(dice.Between(100, 2000));
    } else {
        cabinet.Host->Transfer(dice.Between(100, 2000), dice.OneIn(3) ? dice.Between(1, 100) : 0);
    }
}

void Player::Bet() {
    const Screen& screen = cabinet.Display;
    Press(dice.Among(screen.Chips));  // which also closes the jackpot's picture
    if (dice.OneIn(6)) Press(screen.Repeat);
    if (dice.OneIn(15)) Press(screen.Series, true);
    if (const std::optional<int> lucky = dice.OneIn(2) ? hall.LuckyNumber() : std::nullopt)
        Press(screen.PlaceOf(*lucky));
    for (int chips = dice.Between(1, 5); chips > 0; --chips) {
        Press({dice.Between(screen.TableFrom.X, screen.TableTo.X),
               dice.Between(screen.TableFrom.Y, screen.TableTo.Y)});
        if (mood == Mood::Lively && dice.OneIn(12)) Press(screen.Undo);
    }
}

void Player::Cheat() {
    const std::optional<int> number = hall.NumberUnderBall();
    if (number && (cabinet.Look().AreBetsOpen || dice.OneIn(8))) Press(cabinet.Display.PlaceOf(*number));
}

}  // namespace evening
