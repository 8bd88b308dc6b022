"""Plays the real program in a hidden window, with simulated input."""
import collections
import os
import random
import re
import shutil
import subprocess
import sys
import time
from pathlib import Path

PROJECT = Path(__file__).resolve().parents[2]
BUILD = os.environ.get("BUILD", "release")
SANITIZER_OPTIONS = f"log_path={PROJECT}/build/endure.faults"
VILLAGE_SECONDS = 40  # for each visit
SENT_MESSAGE = re.compile(r'Sent message\.\n\nProperties: .*?"TypeInfo":"Cmd(\w+?)Desc\[.*?"Url":"[^"]*/metagame/')
QUESTION = "Show MessageBoard = ZR_Client.UI.ZRMessageBoardPanel"  # logged when the game asks whether to quit
AUTOMATIC = re.compile("Get|Sync|Can(?!cel)|Load|Save|Refresh|LogEvent|SetDeviceInfo")  # sent by the program itself


def copy_game(folder, seconds):
    """Copies the game, with shorter battles and without the tutorial. Returns the path of the program."""
    for program in ("rimehold", "rimehold-servers", "rimehold-battle-host"):
        shutil.copy(PROJECT / "build" / BUILD / program, folder)
    content = folder / "content"
    content.mkdir()
    for part in (PROJECT / "content").iterdir():
        (content / part.name).symlink_to(part)
    (content / "balance").unlink()
    shutil.copytree(PROJECT / "content/balance", content / "balance")
    (content / "server").unlink()
    (content / "server").mkdir()
    for part in (PROJECT / "content/server").iterdir():
        if part.name != "newcomer":
            (content / "server" / part.name).symlink_to(part)
    settings = content / "balance/battle_settings.json"
    settings.write_text(re.sub(r'("BattleTime": )\d+', rf"\g<1>{seconds}", settings.read_text()))
    return folder / "rimehold"


class Player:
    """A player who presses random buttons."""

    def __init__(self, folder, seconds):
        self.screen = subprocess.Popen(["Xvfb", "-displayfd", "1", "-screen", "0", "1600x900x24"],
                                       stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, text=True)
        self.environment = dict(os.environ, DISPLAY=":" + self.screen.stdout.readline().strip(),
                                XDG_DATA_HOME=str(folder / "data"), ALSOFT_DRIVERS="null",
                                ASAN_OPTIONS=SANITIZER_OPTIONS, UBSAN_OPTIONS=SANITIZER_OPTIONS + ":print_stacktrace=1")
        self.desktop = subprocess.Popen(["openbox"], env=self.environment, stdout=subprocess.DEVNULL,
                                        stderr=subprocess.DEVNULL)
        self.log = PROJECT / "build/endure.log"
        self.program = copy_game(folder, seconds)
        self.start()

    def start(self):
        self.log_position = 0
        self.game = subprocess.Popen([self.program, "--log"], env=self.environment, stdout=self.log.open("w"))

    def xdotool(self, *arguments):
        result = subprocess.run(["xdotool", *map(str, arguments)], env=self.environment, capture_output=True, text=True)
        return result.stdout.strip()

    def wait(self, event, action=lambda: time.sleep(0.2)):
        """Repeats the action until the event is logged. Only searches after the event that the previous call found."""
        end = time.time() + 600
        while (position := self.log.read_text().find(event, self.log_position)) < 0:
            if self.game.poll() is not None or time.time() > end:
                sys.exit(f"'{event}' hasn't appeared in the log, which ends with:\n{self.log.read_text()[-3000:]}")
            action()
        self.log_position = position + len(event)

    def is_logged(self, event, since, seconds):
        """Returns whether the log contains the event after the position `since`, within this many seconds."""
        end = time.time() + seconds
        while event not in self.log.read_text()[since:]:
            if time.time() > end:
                return False
            time.sleep(0.2)
        return True

    def click(self, x, y):
        """Takes fractions of the window size."""
        window = self.xdotool("search", "--onlyvisible", "--name", "^Rimehold").split()[-1:]
        size = dict(line.split("=") for line in self.xdotool("getwindowgeometry", "--shell", *window).splitlines())
        if not size:
            return  # the window has just closed
        self.xdotool("mousemove", "--window", *window, int(x * int(size["WIDTH"])), int(y * int(size["HEIGHT"])),
                     "click", 1)

    def press(self, key):
        self.xdotool("key", "--delay", 100, key, "sleep", 0.5)

    def play_in_village(self):
        """Presses random buttons in the village, except for the account and the options, which are at the edge.
        Returns what the player has done there, as a text."""
        log_start = len(self.log.read_text())
        end = time.time() + VILLAGE_SECONDS
        while time.time() < end and self.game.poll() is None:
            action = random.choice(["click"] * 6 + ["Return"] * 2 + ["Escape"])  # Return presses the golden button
            if action == "click":
                self.click(random.uniform(0.05, 0.95), random.uniform(0.15, 0.85))
            else:
                self.press(action)
        sent = SENT_MESSAGE.findall(self.log.read_text()[log_start:])
        actions = (action for action in sent if not AUTOMATIC.match(action))
        return ", ".join(f"{action} {count}" for action, count in collections.Counter(actions).items()) or "nothing"

    def go_to_battle(self):
        """Tries to start a battle from any screen."""
        since = len(self.log.read_text())
        for _ in range(20):  # closes all screens, until the game asks whether to quit
            self.press("Escape")
            if self.is_logged(QUESTION, since, 1):
                break
            if self.log.read_text().rfind("ZRDailyRewardsMessageBoard") > self.log.read_text().rfind("CmdTakeDaily"):
                self.press("Return")  # a gift must be claimed
        time.sleep(2)  # boards ignore input while they open, and block it until they have closed
        self.press("Escape")  # "No"
        time.sleep(2)
        self.click(0.88, 0.91)  # "To battle"
        time.sleep(4)
        since = len(self.log.read_text())
        self.click(0.12, 0.61)  # the first arena
        # Waits for the battle here, since another attempt would begin with Escape, which leaves the queue.
        if self.is_logged("CmdStartBattleDesc", since, 5) and self.is_logged("CmdStartGameDesc", since, 60):
            time.sleep(3)  # until the battle is visible

    def fight(self, seconds=1.0):
        """Runs around and uses random weapons, abilities and heroes."""
        end = time.time() + seconds
        while time.time() < end:
            self.xdotool("keydown", "w", "mousemove_relative", "--", random.randint(-300, 300), 0, "sleep", 0.5)
            self.xdotool("keyup", "w")
            self.xdotool(*random.choice([("click", 1), ("key", "--delay", 100, random.choice("eqrfg123zx"))]))

    def finish_battle(self):
        self.fight()
        self.press("Return")  # closes the result if the battle is over

    def disturb(self):
        """Opens boards, and resizes and minimises the window during a battle."""
        window = self.xdotool("search", "--onlyvisible", "--name", "^Rimehold").split()[-1]
        # M opens and closes the map. Escape asks whether to leave, and Return declines: twice, since a board that is
        # still opening ignores it.
        for key in ["m", "m", "Escape", "Return", "Return"]:
            self.xdotool("key", "--delay", 100, key, "sleep", 2)
        for size in [(900, 600), (1500, 840), (1280, 720)]:
            self.xdotool("windowsize", window, *size)
            self.fight()
        for _ in range(2):
            self.xdotool("key", "--delay", 100, "F11")
            self.fight(2)
        self.xdotool("keydown", "w", "windowminimize", window, "sleep", 2, "keyup", "w")
        self.xdotool("windowmap", window, "windowactivate", window)

    def resources(self):
        """Returns the game's memory in MB, and its numbers of threads and open files."""
        process = Path(f"/proc/{self.game.pid}")
        memory = int(re.search(r"VmRSS:\s+(\d+)", (process / "status").read_text())[1]) // 1024
        return memory, len(list((process / "task").iterdir())), len(list((process / "fd").iterdir()))

    def close(self):
        self.xdotool("key", "alt+F4")
        return self.game.wait(30)

    def stop_all(self):
        for process in (self.game, self.desktop, self.screen):
            process.kill()
            process.wait()

    def restart(self):
        """Restarts the game, and claims the daily gift that it then offers."""
        self.wait("The village is shown")
        self.close()
        self.start()
        self.wait("ZRDailyRewardsMessageBoard")
        self.wait("CmdTakeDaily", lambda: self.press("Return"))
