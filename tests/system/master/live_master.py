"""Calls every method of the running master as a client of another maker does, while forty stations poll it."""
import sys
import threading
import time
import xmlrpc.client

CODE = "7tqe5mzr"
STATIONS = 40
ONLY_A_WAIT = 3  # this program's result when nothing else was wrong
TEXTS = {13, 24, 26, 29}  # elements of "GetGameState"; the others are numbers
PHASE, TIME_LEFT, GAME_ID, NUMBER, PERCENT, DOORS, STARTS, LARGEST_WIN = 0, 1, 2, 3, 6, 7, 18, 19

wrong = []


def expect(what, is_right):
    if not is_right:
        wrong.append(what)


def comes(condition, seconds):
    end = time.monotonic() + seconds
    while not condition():
        if time.monotonic() > end:
            return False
        time.sleep(0.1)
    return True


class Station(threading.Thread):
    """Looks at the game four times a second and must never be left waiting."""

    def __init__(self, url, stop):
        super().__init__()
        self.master = xmlrpc.client.ServerProxy(url)
        self.stop = stop
        self.longest = 0

    def run(self):
        numbers = {}
        while not self.stop.is_set():
            start = time.monotonic()
            try:
                game = self.master.GetGameState(0)
            except Exception as error:  # noqa: BLE001: whatever it is, the station has noticed something
                expect(f"a station got {error!r}", False)
                return
            self.longest = max(self.longest, time.monotonic() - start)
            if game[NUMBER] != -1:
                expect(f"number {game[NUMBER]} in phase {game[PHASE]}", game[PHASE] >= 40)
                expect(f"game {game[GAME_ID]} changed its number",
                       numbers.setdefault(game[GAME_ID], game[NUMBER]) == game[NUMBER])
            self.stop.wait(0.25)


def main(port):
    url = f"http://127.0.0.1:{port}"
    master = xmlrpc.client.ServerProxy(url)

    def reach(phases, seconds=60):
        if not comes(lambda: master.GetGameState()[PHASE] in phases, seconds):
            expect(f"phase {phases} not reached, it is {master.GetGameState()[PHASE]}", False)

    def call(method, *parameters, answer):
        got = getattr(master, method)(*parameters)
        expect(f"{method}{parameters}: {got} instead of {answer}", got == answer)

    for _ in range(300):
        try:
            master.GetTimestamp()
            break
        except ConnectionError:
            time.sleep(0.1)
    stop = threading.Event()
    stations = [Station(url, stop) for _ in range(STATIONS)]
    for station in stations:
        station.start()

    reach({22})
    game = master.GetGameState()
    expect(f"GetGameState: {game}", len(game) == 32 and all(
        isinstance(value, str if i in TEXTS else int) for i, value in enumerate(game)))
    expect(f"time in GetGameState: {game}", 0 < game[TIME_LEFT] <= 60 and 0 < game[PERCENT] <= 100)
    cylinder = master.GetCylinderState()
    expect(f"GetCylinderState: {cylinder}", len(cylinder) == 10 and cylinder[0] & 2 and cylinder[9] == 4711)

    call("GameStart", answer=[0])
    call("IncCounters", 4, 70000, answer=[70000, 0])
    game = master.GetGameState()
    expect(f"counts in GetGameState: {game}", game[STARTS] == 1 and game[LARGEST_WIN] == 70000)
    call("SetBetCreditStatus", False, False, answer=[0])
    call("SetNextPhase", 66, answer=[0])
    call("SetAfterGameFinishState", 55, answer=[-2])
    call("SetAfterGameFinishState", 20, answer=[0])
    call("FinishGame", answer=())
    call("GenerateStationEvent", 1, 7, answer=[0])
    call("GenerateStationEvent", 2, 7, answer=[0])
    call("GenerateStationEvent", 13, 7, answer=[-2])
    call("SetMotorSpeed", 4, answer=[0])
    call("SetMotorSpeedRaw", 64, 255, answer=[0])
    call("SetCBParam", 300, 1234, answer=[0, 0])
    call("GetCBParam", 300, answer=[1234, 0])
    call("GetCBParam", 512, answer=[-1, 0])
    for sms in ("SendSMS", "SendSMSInfo", "SendSMSWarning", "SendSMSError"):
        call(sms, "100 % text", answer=[0])
    call("SetDateTime", 31, 11, 125, 23, 59, CODE, answer=[0])
    call("RunScriptDetach", "true", CODE, answer=[0, 0])
    call("RunScript", "printf '%s' \"it's\"", CODE, answer=[0, 0, "it's"])
    call("RunScript", "echo no", CODE + "x", answer=())
    expect("PopLogHistory lacks the text",
           comes(lambda: any("100 % text\n" in line for line in master.PopLogHistory()), 5))

    call("PauseSA", answer=[0])
    reach({0}, 5)
    call("PauseSA", answer=[-2])
    call("ResumeSA", answer=[0])
    reach({22}, 5)
    call("GameContinue", answer=[-3])
    call("OpenCylinder", answer=[0])
    reach({81}, 5)
    expect("the open cover isn't shown", master.GetGameState()[DOORS] & 1)
    call("StopCylinderDoor", answer=[0])
    call("CloseCylinder", answer=[0])
    expect("the closed cover isn't shown", comes(lambda: not master.GetGameState()[DOORS] & 1, 5))
    call("GameContinue", answer=[0])
    reach({22}, 20)
    call("StartBlow", 1500, answer=[0])
    call("RaiseDrum", answer=[0])
    call("RestartGame", answer=[0])
    reach({22}, 20)
    game_id = master.GetGameState()[GAME_ID]
    call("ResetSA", answer=[0])
    reach({10}, 5)
    reach({40}, 150)
    expect("the reset took the players' game", master.GetGameState()[GAME_ID] == game_id)

    stop.set()
    for station in stations:
        station.join()
    longest = max(station.longest for station in stations)
    has_waited = longest >= 1  # its own patience
    if has_waited:
        print(f"a station waited {longest:.3f} s")
    print("\n".join(wrong))
    return 1 if wrong else ONLY_A_WAIT if has_waited else 0


sys.exit(main(int(sys.argv[1])))
