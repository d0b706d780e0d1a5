"""Plagues a master with clients that mean harm or are broken, while a station polls it. The station must not notice."""
import collections
import socket
import sys
import threading
import time
import xmlrpc.client

# A client that holds the master up does so in every round; a busy machine does it now and then.
ROUNDS = 3
POST = b"POST /RPC2 HTTP/1.1\r\nContent-Length: %d\r\n\r\n"


def connect(port):
    connection = socket.create_connection(("127.0.0.1", port))
    connection.settimeout(20)
    return connection


def talk(port, text):
    """What comes back; empty when the master hangs up."""
    with connect(port) as connection:
        try:
            connection.sendall(text)
            return connection.recv(4096)
        except ConnectionError:
            return b""


def request(body):
    return POST % len(body) + body


def nested(depth):
    return (b"<methodCall><methodName>GetGameState</methodName><params><param>"
            + b"<value><array><data>" * depth + b"</param></params></methodCall>")


FAULT, NOTHING = b"<fault>", b""
CASES = [
    ("no XML at all", request(b"hello"), FAULT),
    ("XML that breaks off", request(b"<methodCall><methodName>GetGameState</methodName><params><param><val"),
     b"<methodResponse><params>"),
    ("a value in a value in a value", request(nested(40000)), FAULT),
    ("a body without its length", b"POST / HTTP/1.1\r\n\r\n", NOTHING),
    ("a length that is none", b"POST / HTTP/1.1\r\nContent-Length: -5\r\n\r\nhello", NOTHING),
    ("a header without an end", b"POST / HTTP/1.1\r\n" + b"x: y\r\n" * 100000, NOTHING),
    ("100 MB", POST % 100_000_000 + b"x" * 100_000_000, NOTHING),
]


class Station(threading.Thread):
    def __init__(self, port):
        super().__init__()
        self.master = xmlrpc.client.ServerProxy(f"http://127.0.0.1:{port}")
        self.stop = False
        self.polls = []  # the beginning and the end of each
        self.failure = None

    def run(self):
        try:
            while not self.stop:
                start = time.monotonic()
                assert len(self.master.GetGameState(0)) == 32
                self.polls.append((start, time.monotonic()))
                time.sleep(0.005)
        except Exception as error:  # noqa: BLE001: whatever it is, the station has noticed something
            self.failure = error


def main(port):
    station = Station(port)
    station.start()
    wrong = 0
    spans = collections.defaultdict(list)
    for _ in range(ROUNDS):
        for name, text, expected in CASES:
            start = time.monotonic()
            answer = talk(port, text)
            time.sleep(0.05)  # what the master does once it has hung up counts too
            spans[name].append((start, time.monotonic()))
            if expected not in answer or (expected == NOTHING and answer):
                print(f"{name}: {answer[:300]}")
                wrong += 1

        start = time.monotonic()
        idle = [connect(port) for _ in range(300)]
        time.sleep(0.5)
        for connection in idle:
            connection.close()
        time.sleep(0.05)
        spans["more idle connections than the master keeps"].append((start, time.monotonic()))

    station.stop = True
    station.join()
    if station.failure:
        print(f"the station noticed: {station.failure}")
        wrong += 1
    for name, times in spans.items():
        longest = [max((end - begin for begin, end in station.polls if end > start and begin < stop), default=0)
                   for start, stop in times]
        if min(longest) > 0.5:
            print(f"{name}: the station waited {longest} s")
            wrong += 1
    return 1 if wrong else 0


sys.exit(main(int(sys.argv[1])))
