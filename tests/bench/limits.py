#!/usr/bin/env python3
"""Holds the benchmarks' results (the JSON files named) against the limits of the house, as one table."""
import json
import re
import sys

MS = "ms"  # the benchmark's own time, in place of a counter
FRAME_MS = 1000 / 60
TOUCHES = "a new chip|a touch anywhere"

# What is measured, the program, its benchmarks (the worst one counts), the figure, and its limit if any.
LIMITS = [
    ("A bound statement / the bare client", "database", "BoundStatement", "ratio", "<=", 1.1),
    ("An action from another thread / a plain queue", "framework", "ActionFromAnotherThread", "ratio", "<=", 2),
    ("Log lines / write and sync", "framework", "LogLines", "ratio", None, None),
    ("Answers of the master / the bare library", "link", "GetGameState", "ratio", ">=", 0.8),
    ("40 stations polling / a bare loop", "link", "FortyStations", "ratio", "<=", 4),
    ("99 of 100 answers to them, ms", "link", "FortyStations", "ms_of_99_in_100", "<=", 10),
    ("Closing bets / the bare client", "data", "BetsClose", "ratio", "<=", 1.15),
    ("40 stations store their bets, s", "data", "FortyStations", "worst_seconds", "<=", 2),
    ("The master at rest / a bare loop", "round", "StationAtRest", "master_ratio", "<=", 1.2),
    ("A station at rest / a bare loop", "round", "StationAtRest/1280", "ratio", "<=", 2.2),
    ("A small station at rest / a bare loop", "round", "StationAtRest/1024", "ratio", "<=", 2.5),
    ("An attendant's panel / a copy of the screen", "gui", "WholeAttendantPanel", "ratio", "<=", 4),
    ("A changed screen / a copy of it", "screen", "", "ratio", "<=", 4),
    ("... fading chips at 16 bits", "screen", "fading chips, 16", "ratio", "<=", 4),
    ("The slowest touch to its chip, ms", "screen", TOUCHES, "slowest_ms", "<=", FRAME_MS),
    ("A changed small screen / a copy of it", "screen_1024", "", "ratio", "<=", 4),
    ("... fading chips at 16 bits", "screen_1024", "fading chips, 16", "ratio", "<=", 4),
    ("The slowest touch to its chip there, ms", "screen_1024", TOUCHES, "slowest_ms", "<=", FRAME_MS),
    ("A full cabinet at rest / without devices", "cabinet", "FullCabinet", "ratio", "<=", 2.5),
    ("A frame with dead devices / without any", "cabinet", "FrameWithDead", "work_ratio", "<=", 1.1),
    ("A serial touch after the pointer's, ms", "cabinet", "TouchToChip", "serial_later_ms", "<=", FRAME_MS),
    ("Ending during a calibration, ms", "cabinet", "EndDuring", "calibration_ms", "<=", 2000),
    ("Ending during an upload, ms", "cabinet", "EndDuring", "upload_ms", "<=", 2000),
    ("99 of 100 SAS answers, ms", "sas", "Answers", "ms_99_of_100", "<=", 20),
    ("The slowest SAS answer, ms", "sas", "Answers", "ms_slowest", "<=", 50),
    ("... while the main thread stands, ms", "sas", "Answers", "ms_slowest_while_main_stands", "<=", 50),
    ("The SAS link / a bare loop", "sas", "Answers", "ratio", "<=", 2),
    ("The longest frame beside SAS, ms", "sas", "FramesDuring", "ms_longest_frame", "<=", 100),
    ("What the menus add to the start, ms", "menus", "MenusAreBuilt", MS, "<=", 1000),
    ("The menu appears, ms", "menus", "MenuAppears", MS, "<=", 100),
    ("A small panel appears, ms", "menus", "PanelAppears/(PayIn|Counters|Totals|Power)", MS, "<=", 100),
    ("Any panel after a year of play, ms", "menus", "PanelAppears", MS, "<=", 500),
    ("Any report after a year of play, ms", "reports", "ReportsAfterAYear", "slowest_ms", "<=", 500),
    ("Opening the play-board setup / its statements", "setup", "PlayBoardPanel", "open_over_bare", "<=", 2),
    ("Saving it / its statements", "setup", "PlayBoardPanel", "save_over_bare", "<=", 2),
    ("A setup panel without its master, ms", "setup", "PanelsWithoutMaster", "longest_ms", "<=", 1000),
]

UNIT_MS = {"ns": 1e-6, "us": 1e-3, "ms": 1, "s": 1000}


def runs_in(file):
    try:
        with open(file) as text:
            return json.load(text)["benchmarks"]
    except (OSError, ValueError):  # the program broke off
        return []


def figure_of(run, figure):
    if run.get("error_occurred"):
        return None
    return run["real_time"] * UNIT_MS[run["time_unit"]] if figure == MS else run.get(figure)


def main(files):
    results = {re.search(r"bench_(\w+)\.json$", file)[1]: runs_in(file) for file in files}
    all_hold = True
    for what, program, names, figure, relation, limit in LIMITS:
        if program not in results:
            continue
        values = [figure_of(run, figure) for run in results[program] if re.match(names, run["name"])]
        if not values or None in values:
            shown, verdict = "-", "NOT MEASURED"
        elif limit is None:
            shown, verdict = f"{max(values):.2f}", "has no limit"
        else:
            worst = max(values) if relation == "<=" else min(values)
            holds = worst <= limit if relation == "<=" else worst >= limit
            shown, verdict = f"{worst:.2f}", "holds" if holds else "DOESN'T HOLD"
        all_hold &= verdict in ("holds", "has no limit")
        bound = f"{relation} {limit:.4g}" if limit else ""
        print(f"{what:48}{shown:>9}  {bound:10}{verdict}")
    return 0 if all_hold else 1


if __name__ == "__main__":
    sys.exit(main(sys.argv[1:]))
