#!/usr/bin/env python3
"""Packs the pages that render_art.py has drawn into a form that is read sixteen times as quickly as PNG: pack_art.py FOLDER

`ui-0.texels` is `ui-0.png` as the game has it in memory: the word TEXELS, width and height in four bytes each, the lowest first, then red,
green, blue and alpha of all texels, the picture's lowest row first, packed by zstd.
"""
import concurrent.futures
import os
import subprocess
import sys
from pathlib import Path


def pack(page):
    packed, new = page.with_suffix(".texels"), page.with_suffix(".new")
    if packed.exists() and packed.stat().st_mtime_ns >= page.stat().st_mtime_ns:
        return
    with open(page, "rb") as file:
        start = file.read(24)
    width, height = int.from_bytes(start[16:20], "big"), int.from_bytes(start[20:24], "big")
    texels = subprocess.run(["convert", page, "-flip", "-depth", "8", "rgba:-"], check=True, capture_output=True).stdout
    if len(texels) != width * height * 4:
        raise ValueError(f"{page} gives {len(texels)} bytes")
    data = subprocess.run(["zstd", "-q", "-15", "-c"], input=texels, check=True, capture_output=True).stdout
    new.write_bytes(b"TEXELS" + width.to_bytes(4, "little") + height.to_bytes(4, "little") + data)
    os.replace(new, packed)


def main(folder):
    pages = list(folder.glob("*.png"))
    with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as workers:
        list(workers.map(pack, pages))
    for packed in folder.glob("*.texels"):
        if packed.with_suffix(".png") not in pages:
            packed.unlink()


if __name__ == "__main__":
    try:
        main(Path(sys.argv[1]))
    except (ValueError, OSError, subprocess.CalledProcessError) as error:
        sys.exit(f"pack_art: {error}")
