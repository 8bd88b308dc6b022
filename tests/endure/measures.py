"""Measurements with a single player in a window. tools/endure runs them by their function names."""
import collections
import os
import re
import statistics
import time
from pathlib import Path

ERROR = re.compile(r"^\[(?:ERR|FTL)\].*\n(.*)", re.M)
COUNTS = ["frametime", "vs-invocations", "ia-primitives", "ps-invocations"]  # the driver writes one line per frame


def start(player):
    """Measures the time from the start of the game to a battle, for a returning player who presses each button as soon
    as it appears. The countdown before the fight isn't included."""
    player.restart()  # claims the daily gift, which would cover the screen
    player.close()
    began = time.time()
    player.start()

    boards = 0

    def wait_briefly():
        time.sleep(0.01)

    def to_battle():
        nonlocal boards
        if player.log.read_text().count("Show MessageBoard") > boards:  # sometimes an offer covers the screen
            boards += 1
            player.press("Escape")
        player.click(0.88, 0.91)

    def press_play():
        player.click(0.12, 0.61)

    for label, event, action in (("the village is shown", "The village is shown", wait_briefly),
                                 ("the arenas open", "PanelContainer = SubpanelsContainer", to_battle),
                                 ("the search begins", "CmdStartBattleDesc", press_play),
                                 ("the battle is found", "CmdFindBattleHostAnswerDesc", wait_briefly),
                                 ("the battle is shown", "The battle is shown", wait_briefly)):
        player.wait(event, action)
        print("%5.2f s: %s" % (time.time() - began, label), flush=True)


def memory(player):
    player.wait("CmdGetSeasonAnswerDesc")
    time.sleep(5)
    print("In the village %d MB" % player.resources()[0], flush=True)
    player.wait("CmdStartGameDesc", player.go_to_battle)
    player.fight(60)
    print("In a battle %d MB" % player.resources()[0])


def frames(player):
    """Prints the cost of frames. The vertex shader's numbers don't depend on the machine or its load."""
    folder = Path(player.environment["XDG_DATA_HOME"]).with_name("counts")
    folder.mkdir()
    player.environment |= dict(GALLIUM_HUD=",".join(COUNTS), GALLIUM_HUD_VISIBLE="false", GALLIUM_HUD_PERIOD="0",
                               GALLIUM_HUD_DUMP_DIR=str(folder), LIBGL_ALWAYS_SOFTWARE="1")

    def count(label, seconds=8):
        def state():
            counts = [file.read_text().split() for name in COUNTS for file in folder.glob(name.replace("-", "_") + "*")]
            times = Path(f"/proc/{player.game.pid}/stat").read_text().rsplit(")", 1)[1].split()
            # The user and system time, in milliseconds.
            return counts, (int(times[11]) + int(times[12])) * 1000 / os.sysconf("SC_CLK_TCK")
        time.sleep(5)  # until everything has loaded
        counts_before, work_before = state()
        time.sleep(seconds)
        counts_after, work_after = state()
        rows = [list(map(float, after[len(before):])) for before, after in zip(counts_before, counts_after)]
        frame_count = len(rows[0])
        vertices, triangles, pixels = (round(statistics.median(row)) for row in rows[1:])
        print(f"{label}: {frame_count / seconds:.1f} frames a second, "
              f"{(work_after - work_before) / frame_count:.0f} ms of CPU time, {vertices:,} runs of the vertex shader "
              f"for {triangles:,} triangles, {pixels / 1e6:.1f} million pixels", flush=True)

    player.restart()
    count("Village")
    player.click(0.88, 0.91)  # "To battle"
    count("Village with an open page")
    player.wait("CmdStartGameDesc", player.go_to_battle)
    player.wait("The battle is shown")
    arena = re.findall(r"Loading of level '([a-z]+)_optimized'", player.log.read_text())[-1]
    count(f"Battle in {arena.title()}")  # chosen at random, so only compare runs in the same arena
    player.press("1")  # the first hero
    count("The same, with the player's hero in the fight", 20)


def village(player):
    """Plays in the village, and restarts the game whenever it ends. Prints the logged errors at the end."""
    end, errors = time.time() + 600, collections.Counter()
    while time.time() < end:
        player.wait("The village is shown")
        while time.time() < end and player.game.poll() is None:
            print("In the village:", player.play_in_village(), flush=True)
        errors.update(ERROR.findall(player.log.read_text()))
        if player.game.poll() is not None:
            print("The game ended with", player.game.poll(), flush=True)
            player.log.rename(player.log.with_suffix(f".{int(time.time())}.log"))
            player.start()
    for error, count in errors.most_common():
        print(count, error)


MEASURES = {"start": start, "memory": memory, "frames": frames, "village": village}
