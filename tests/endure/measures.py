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
    """Measures the start for a returning player, who presses each button as soon as it appears. The last line is
    followed by the countdown in which the player chooses a hero."""
    player.come_back()
    player.close()
    began = time.time()
    player.start()

    boards = 0

    def rest():
        time.sleep(0.01)

    def to_battle():
        nonlocal boards
        if player.log.read_text().count("Show MessageBoard") > boards:  # sometimes an offer covers the screen
            boards += 1
            player.press("Escape")
        player.click(0.88, 0.91)

    for news, event, doing in (("the village is shown", "The village is shown", rest),
                               ("the arenas open", "PanelContainer = SubpanelsContainer", to_battle),
                               ("the search begins", "CmdStartBattleDesc", lambda: player.click(0.12, 0.61)),  # "Play"
                               ("the battle is found", "CmdFindBattleHostAnswerDesc", rest),
                               ("the battle is shown", "The battle is shown", rest)):
        player.wait(event, doing)
        print("%5.2f s: %s" % (time.time() - began, news), flush=True)


def memory(player):
    player.wait("CmdGetSeasonAnswerDesc")
    time.sleep(5)
    print("In the village %d MB" % player.resources()[0], flush=True)
    player.wait("CmdStartGameDesc", player.go_to_battle)
    player.fight(60)
    print("In a battle %d MB" % player.resources()[0])


def frames(player):
    """The numbers of the vertex shader are the same on every machine, however busy it is."""
    folder = Path(player.world["XDG_DATA_HOME"]).with_name("counts")
    folder.mkdir()
    player.world |= dict(GALLIUM_HUD=",".join(COUNTS), GALLIUM_HUD_VISIBLE="false", GALLIUM_HUD_PERIOD="0",
                         GALLIUM_HUD_DUMP_DIR=str(folder), LIBGL_ALWAYS_SOFTWARE="1")

    def count(place, seconds=8):
        def state():
            counts = [file.read_text().split() for name in COUNTS for file in folder.glob(name.replace("-", "_") + "*")]
            times = Path(f"/proc/{player.game.pid}/stat").read_text().rsplit(")", 1)[1].split()
            return counts, (int(times[11]) + int(times[12])) * 1000 / os.sysconf("SC_CLK_TCK")
        time.sleep(5)  # until everything has loaded
        before, used = state()
        time.sleep(seconds)
        after, used_then = state()
        rows = [list(map(float, now[len(then):])) for then, now in zip(before, after)]
        shown = len(rows[0])
        corners, triangles, pixels = (round(statistics.median(row)) for row in rows[1:])
        print(f"{place}: {shown / seconds:.1f} frames a second, {(used_then - used) / shown:.0f} ms of processor time, "
              f"{corners:,} runs of the vertex shader for {triangles:,} triangles, {pixels / 1e6:.1f} million pixels",
              flush=True)

    player.come_back()
    count("Village")
    player.click(0.88, 0.91)  # "To battle"
    count("A page over it")
    player.wait("CmdStartGameDesc", player.go_to_battle)
    player.wait("The battle is shown")
    arena = re.findall(r"Loading of level '([a-z]+)_optimized'", player.log.read_text())[-1]
    count(f"Battle in {arena.title()}")  # chosen at random: only compare equal ones
    player.press("1")  # the first hero
    count("The same while he stands among the others", 20)


def village(player):
    """Plays in the village, and restarts the game whenever it ends. Prints the logged errors at the end."""
    end, errors = time.time() + 600, collections.Counter()
    while time.time() < end:
        player.wait("The village is shown")
        while time.time() < end and player.game.poll() is None:
            print("In the village:", player.visit(), flush=True)
        errors.update(ERROR.findall(player.log.read_text()))
        if player.game.poll() is not None:
            print("The game ended with", player.game.poll(), flush=True)
            player.log.rename(player.log.with_suffix(f".{int(time.time())}.log"))
            player.start()
    for error, count in errors.most_common():
        print(count, error)


MEASURES = {"start": start, "memory": memory, "frames": frames, "village": village}
