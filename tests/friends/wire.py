"""Connects two network namespaces, with a delay and packet loss in both directions:

    wire.py NAMESPACE ADDRESS NAMESPACE ADDRESS MILLISECONDS PERCENT
"""
import ctypes
import fcntl
import heapq
import os
import random
import select
import struct
import subprocess
import sys
import time

LIBC = ctypes.CDLL(None, use_errno=True)
CLONE_NEWNET, TUNSETIFF, IFF_TUN, IFF_NO_PI = 0x40000000, 0x400454CA, 0x0001, 0x1000


def open_end(namespace):
    """Returns the namespace's end of the connection, as a file of packets."""
    with open("/var/run/netns/" + namespace) as space:
        if LIBC.setns(space.fileno(), CLONE_NEWNET):
            raise OSError(ctypes.get_errno(), "setns")
    end = os.open("/dev/net/tun", os.O_RDWR | os.O_NONBLOCK)
    fcntl.ioctl(end, TUNSETIFF, struct.pack("16sH22s", b"wire", IFF_TUN | IFF_NO_PI, b""))
    return end


def main():
    first, first_address, second, second_address = sys.argv[1:5]
    delay, loss = float(sys.argv[5]) / 1000, float(sys.argv[6]) / 100
    ends = [open_end(first), open_end(second)]
    for namespace, address, peer in ((first, first_address, second_address), (second, second_address, first_address)):
        subprocess.run(["ip", "-n", namespace, "addr", "add", address, "peer", peer, "dev", "wire"], check=True)
        subprocess.run(["ip", "-n", namespace, "link", "set", "wire", "txqueuelen", "5000", "up"], check=True)
    delayed, count = [], 0
    while True:
        while delayed and delayed[0][0] <= time.monotonic():
            _, _, end, packet = heapq.heappop(delayed)
            try:
                os.write(end, packet)
            except OSError:  # its queue is full
                pass
        timeout = max(0, delayed[0][0] - time.monotonic()) if delayed else None
        for end in select.select(ends, [], [], timeout)[0]:
            packet = os.read(end, 65536)
            if random.random() >= loss:
                count += 1
                heapq.heappush(delayed, (time.monotonic() + delay, count, ends[1 - ends.index(end)], packet))


main()
