"""Calls every method of a master the way a client of another maker does, and compares what comes back."""
import pathlib
import socket
import sys
import tempfile
import threading
import time
import xmlrpc.client

CODE = "7tqe5mzr"
NO_VALUE = ()  # what this client makes of an answer without a value
MONEY_HIGH = 1

GAME = [22, 17, 4000000000 - 2**32, -1, 60000, 30000, 56, 2, 12, 1500, 1, -3,
        -1, 'GOLD <&> "1"', 2, 1, 150, 0, 0, 0, MONEY_HIGH, 4, 500, 0, "", 0, "",
        700, 0, "SILVER", -1, -1]


def game(**changes):
    expected = list(GAME)
    for name, value in changes.items():
        expected[int(name[1:])] = value
    return expected


CASES = [
    ("GetGameState", (), GAME),
    ("GetGameState", (3,), game(_3=3)),
    ("GetGameState", ("3",), [0, 0, 0, -1, -1, -1, 0]),
    ("SetBetCreditStatus", (True, False), [0]),
    ("SetBetCreditStatus", (0, 1), [-1]),
    ("GetGameState", (), game(_3=1)),
    ("GameStart", (), [0]),
    ("GameStart", (), [0]),
    ("IncCounters", (4, 50), [50, 0]),
    ("IncCounters", (4, 20), [20, 0]),
    ("IncCounters", (4, -1), NO_VALUE),
    ("IncCounters", (4,), NO_VALUE),
    ("IncCounters", ("4", 1), [0, -1]),
    ("GetGameState", (), game(_3=1, _18=2, _19=50)),
    ("PauseSA", (), [-2]),
    ("ResumeSA", (), [0]),
    ("RestartGame", (), [0]),
    ("ResetSA", (), [0]),
    ("SetNextPhase", (10,), [0]),
    ("SetNextPhase", (67,), [-1]),
    ("SetNextPhase", (), [-1]),
    ("SetAfterGameFinishState", (101,), [0]),
    ("SetAfterGameFinishState", (55,), [-2]),
    ("SetAfterGameFinishState", (), [-1]),
    ("FinishGame", (1, 2), NO_VALUE),
    ("GenerateStationEvent", (7, 12), [712]),
    ("GameContinue", (), [-3]),
    ("GetCylinderState", (), [0x82, None, 1, None, 0, 0, 0, None, None, 54321]),
    ("OpenCylinder", (), [0]),
    ("CloseCylinder", (), [0]),
    ("StopCylinderDoor", (), [0]),
    ("SetMotorSpeed", (5, 20), [20005]),
    ("SetMotorSpeed", (5,), [255005]),
    ("SetMotorSpeed", (), NO_VALUE),
    ("SetMotorSpeed", ("fast",), [-1]),
    ("SetMotorSpeedRaw", (0x1FE, 99), [255254]),
    ("SetMotorSpeedRaw", (), NO_VALUE),
    ("StartBlow", (1200, 0), [1200]),
    ("StartBlow", (1200,), [2551200]),
    ("StartBlow", (), NO_VALUE),
    ("RaiseDrum", (), [255010]),
    ("SetCBParam", (300, 4711), [0, 0]),
    ("SetCBParam", (512, 1), [-1, 0]),
    ("SetCBParam", (300,), NO_VALUE),
    ("GetCBParam", (300,), [4711, 0]),
    ("GetCBParam", (), NO_VALUE),
    ("SendSMS", ("100 %s %n",), [0]),
    ("SendSMSInfo", ("text",), [0]),
    ("SendSMSWarning", ("text",), [0]),
    ("SendSMSError", (5,), [-1]),
    ("SendSMS", (), NO_VALUE),
    ("SetDateTime", (31, 11, 125, 23, 59, CODE), [0]),
    ("SetDateTime", (30, 1, 125, 0, 0, CODE), [-1]),
    ("SetDateTime", (1, 1, 2147483647, 0, 0, CODE), [-1]),
    ("SetDateTime", (31, 11, 125, 23, 59, CODE + "x"), NO_VALUE),
    ("SetDateTime", (31, 11, 125, 23, "59", CODE), NO_VALUE),
    ("SetDateTime", (31, 11, 125, 23, 59), NO_VALUE),
    ("RunScript", ("echo no", CODE + "x"), NO_VALUE),
    ("RunScript", ("", CODE), NO_VALUE),
    ("RunScript", (7, CODE), NO_VALUE),
    ("RunScript", ("true", CODE), [0, 0]),
    ("RunScript", ("printf 'a\\\\1b\\n'; exit 3", CODE), [0, 3, "a\\1b\n"]),
    ("RunScript", ("printf %s 'it'\"'\"'s \"<$HOME>\" & \\1'\nprintf '\\n%s' two", CODE),
     [0, 0, "it's \"<$HOME>\" & \\1\ntwo"]),
    ("RunScript", ("cat; printf '%3000s' x | tr ' ' -", CODE), [0, 0, "-" * 1024]),
    ("RunScriptDetach", ("true", CODE), [0, 0]),
    ("RunScriptDetach", ("true",), NO_VALUE),
    ("PopLogHistory", (), ["a line of the log\n"]),
    ("PopLogHistory", (), [""]),
]


def matches(answer, expected):
    if not isinstance(expected, list) or not isinstance(answer, list):
        return answer == expected
    return len(answer) == len(expected) and all(
        type(a) is int if e is None else a == e and type(a) is type(e) for a, e in zip(answer, expected))


def main(port):
    socket.setdefaulttimeout(30)
    url = f"http://127.0.0.1:{port}"
    master = xmlrpc.client.ServerProxy(url)
    wrong = 0
    for method, parameters, expected in CASES:
        answer = getattr(master, method)(*parameters)
        if method == "PopLogHistory":
            answer = [line[-len(expected[0]):] if expected[0] else line for line in answer]
        if not matches(answer, expected):
            print(f"{method}{parameters}: {answer} instead of {expected}")
            wrong += 1

    now = time.time() + time.localtime().tm_gmtoff
    first, second = master.GetTimestamp()
    if abs(first - now) > 5 or first != second:
        print(f"GetTimestamp: {first}, {second} instead of {now}")
        wrong += 1

    try:
        master.Unknown()
        print("Unknown: no fault")
        wrong += 1
    except xmlrpc.client.Fault:
        pass

    # Two scripts at once, which last until the polls of a station have been answered meanwhile.
    answers = {}

    def run(name, folder):
        script = f"x={name}; cd '{folder}'; touch $x; while [ -e $x -a ! -e end ]; do sleep 0.05; done; echo $x"
        answers[name] = xmlrpc.client.ServerProxy(url).RunScript(script, CODE)

    with tempfile.TemporaryDirectory() as path:
        folder = pathlib.Path(path)
        scripts = [threading.Thread(target=run, args=(name, folder)) for name in "ab"]
        for script in scripts:
            script.start()
        while not any(folder.iterdir()) and all(script.is_alive() for script in scripts):
            time.sleep(0.01)
        for _ in range(10):
            master.GetGameState(0)
        (folder / "end").touch()
        for script in scripts:
            script.join()
    if answers != {"a": [0, 0, "a\n"], "b": [0, 0, "b\n"]}:
        print(f"two scripts at once: {answers}")
        wrong += 1
    return 1 if wrong else 0


sys.exit(main(int(sys.argv[1])))
