#!/usr/bin/env python3
"""Draws the pictures of the tool bars and of the status bar into install/skin. Run it after a change here."""
import json
import math
import pathlib
import struct
import zlib

HERE = pathlib.Path(__file__).resolve().parent
SKIN = HERE.parent.parent / 'install' / 'skin'
ICONS = json.loads((HERE / 'icons.json').read_text())  # lines on a grid of 16

GROUND, FACE, LINE = 0x121212, 0x1C1E22, 0x3B3C40
TEXT, HINT, WHITE, RED = 0xBEBEBE, 0x8A8F99, 0xFFFFFF, 0xFF2B2B
STATES = {'normal': (None, TEXT), 'over': (0x2C3038, WHITE), 'down': (0x1E58B0, WHITE)}

# Size of a button, and where its icon stands.
SINGLE, PAIRED, ROW = (48, 56, 16, 11), (88, 28, 8, 6), (150, 30, 8, 7)
BUTTONS = {
    SINGLE: {'back': 'back', 'home': 'home', 'self': 'star', 'fenshi': 'minute', 'tech': 'candle', 'f10': 'doc',
             'refresh': 'refresh', 'service': 'msg'},
    PAIRED: {'stocka': 'table', 'index': 'minute', 'gem': 'top', 'sti': 'target', 'fund': 'book', 'bond': 'doc',
             'multistock': 'grid', 'multiperiod': 'periods', 'rank': 'rank', 'blocks': 'filter', 'analyse': 'eye',
             'funds': 'download', 'history': 'history', 'wizard': 'bell'},
    ROW: {'research': 'research', 'mainforce': 'target', 'smart': 'eye', 'ksv': 'candle', 'assistant': 'msg',
          'user': 'user'},
}
WITH_MARK = ('research', 'mainforce')


class Picture:
    def __init__(self, width, height, colour=None):
        self.width, self.height = width, height
        self.pixels = [[(0, 0, 0, 0)] * width for _ in range(height)]
        if colour is not None:
            self.fill(0, 0, width, height, colour)

    def blend(self, x, y, colour, cover):
        if cover <= 0 or not (0 <= x < self.width and 0 <= y < self.height):
            return
        cover = min(cover, 1)
        *old, below = self.pixels[y][x]
        rest = below * (1 - cover)
        new = (colour >> 16, colour >> 8 & 255, colour & 255)
        self.pixels[y][x] = (*((n * cover + o * rest) / (cover + rest) for n, o in zip(new, old)), cover + rest)

    def paint(self, colour, cover):
        """`cover` tells for the middle of a pixel how much of it is painted."""
        for y in range(self.height):
            for x in range(self.width):
                self.blend(x, y, colour, cover(x + .5, y + .5))
        return self

    def fill(self, left, top, width, height, colour):
        return self.paint(colour, lambda x, y: left < x < left + width and top < y < top + height)

    def box(self, left, top, width, height, colour):
        self.fill(left + 1, top, width - 2, height, colour)
        return self.fill(left, top + 1, width, height - 2, colour)

    def dot(self, cx, cy, radius, colour):
        return self.paint(colour, lambda x, y: radius + .5 - math.hypot(x - cx, y - cy))

    def icon(self, name, left, top, colour, scale=1):
        lines = [[[float(n) * scale for n in point.split(',')] for point in line.split()] for line in ICONS[name]]
        pieces = [piece for line in lines for piece in zip(line, line[1:])]

        def distance(x, y, a, b):
            dx, dy = b[0] - a[0], b[1] - a[1]
            along = max(0, min(1, ((x - a[0]) * dx + (y - a[1]) * dy) / (dx * dx + dy * dy or 1)))
            return math.hypot(x - a[0] - along * dx, y - a[1] - along * dy)

        return self.paint(colour, lambda x, y: .6 * scale + .5 - min(distance(x - left, y - top, *p) for p in pieces))

    def save(self, name):
        def chunk(kind, body):
            return struct.pack('>I', len(body)) + kind + body + struct.pack('>I', zlib.crc32(kind + body))

        rows = b''.join(b'\0' + bytes(round(v) for *rgb, a in row for v in (*rgb, a * 255)) for row in self.pixels)
        head = struct.pack('>IIBBBBB', self.width, self.height, 8, 6, 0, 0, 0)
        file = SKIN / (name + '.png')
        file.parent.mkdir(exist_ok=True)
        file.write_bytes(b'\x89PNG\r\n\x1a\n' + chunk(b'IHDR', head) + chunk(b'IDAT', zlib.compress(rows, 9)) +
                         chunk(b'IEND', b''))


def faces(width, height):
    """For each state: its name, the empty button, the colour of what stands on it."""
    for state, (fill, ink) in STATES.items():
        picture = Picture(width, height)
        yield state, picture.box(1, 1, width - 2, height - 2, fill) if fill else picture, ink


def tool_bars():
    for (width, height, left, top), buttons in BUTTONS.items():
        for name, icon in buttons.items():
            for state, picture, ink in faces(width, height):
                picture.icon(icon, left, top, ink).save(f'ToolBar/btn_{name}_{state}')
                if name in WITH_MARK:
                    picture.dot(left + 15, top + 1, 3, RED).save(f'ToolBar/btn_{name}_new_{state}')
    for state, picture, ink in faces(12, 28):
        for row in range(4):
            picture.fill(2 + row, 12 + row, 7 - 2 * row, 1, ink)
        picture.save(f'ToolBar/btn_dropdown_{state}')
    for state, (fill, _) in {**STATES, 'disable': (None, None)}.items():
        Picture(16, 16).box(0, 0, 16, 16, fill or LINE).save(f'ToolBar/btn_page_{state}')
    for name in ('tool_bar_background', 'selfblock_background'):
        Picture(8, 8, FACE).save('ToolBar/' + name)
    Picture(108, 108).dot(54, 54, 50, 0x2C3038).icon('user', 22, 20, HINT, 4).save('ToolBar/default_head')


def group_list():
    for name, icon in {'defaultblock': None, 'block': None, 'block_zk': 'down', 'block_sq': 'forward'}.items():
        for state, picture, ink in faces(150, 30):
            (picture.icon(icon, 124, 7, ink) if icon else picture).save(f'ToolBar/btn_{name}_{state}')
    for state, picture, ink in faces(150, 30):
        picture.fill(8, 0, 134, 1, LINE).icon('folder', 24, 7, ink).save(f'ToolBar/btn_blockmgr_{state}')


def status_bar():
    for name, bars, colour in (('commGreat', 4, 0x37B36B), ('commGood', 2, 0xF0A830), ('commFail', 1, 0xE04742)):
        picture = Picture(16, 16)
        for bar in range(4):
            picture.fill(2 + 3 * bar, 11 - 3 * bar, 2, 3 + 3 * bar, colour if bar < bars else LINE)
        (picture.icon('close', -1, -1, colour, .6) if bars == 1 else picture).save('StatusBar/' + name)
    Picture(16, 16).icon('bell', 0, 0, TEXT).save('StatusBar/alter')
    Picture(216, 22, LINE).fill(1, 1, 214, 20, GROUND).icon('search', 4, 3, HINT).save('StatusBar/keyboard')
    Picture(8, 22, GROUND).save('StatusBar/interBackground')
    for state, picture, _ in faces(28, 26):
        picture.save('StatusBar/image' + state.capitalize())


tool_bars()
group_list()
status_bar()
