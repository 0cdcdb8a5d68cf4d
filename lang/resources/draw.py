#!/usr/bin/env python3
"""Draws all pictures of the program: bitmaps and cursors of the language library (pictures/) and the skin folder of the
installation. Run it after a change and commit what it writes. Needs nothing but Python."""

import json
import math
import os
import struct
import zlib

HERE = os.path.dirname(os.path.abspath(__file__))
SKIN = os.path.join(HERE, '..', '..', 'install', 'skin')
with open(os.path.join(HERE, '..', '..', 'skin', 'draw', 'look.json'), encoding='utf-8') as file:
    LOOK = json.load(file)


def market(name):
    return tuple(bytes.fromhex(LOOK['market'][name][1:]))


DARK = (24, 26, 30)
PANEL = market('head')
EDGE = market('line')
GREY = (150, 156, 168)
TEXT = (214, 218, 226)
WHITE = (255, 255, 255)
BLACK = (0, 0, 0)
RED = (235, 64, 58)
GREEN = (42, 190, 90)
BLUE = (76, 140, 240)
YELLOW = (246, 190, 60)
PURPLE = (170, 110, 240)
MAGENTA = (255, 0, 255)

SAMPLES = [(i + 0.5) / 4 for i in range(4)]


class Picture:
    """RGBA pixels; shapes are given by their distance to a point and come out with smooth edges."""

    def __init__(self, width, height, color=None):
        self.width, self.height = width, height
        self.pixels = [[(*color, 1.0) if color else (0, 0, 0, 0.0) for _ in range(width)] for _ in range(height)]

    def blend(self, x, y, color, alpha):
        r, g, b, a = self.pixels[y][x]
        out = alpha + a * (1 - alpha)
        if out > 0:
            mix = [(new * alpha + old * a * (1 - alpha)) / out for new, old in zip(color, (r, g, b))]
            self.pixels[y][x] = (*mix, out)

    def fill(self, inside, color, alpha=1.0, box=None):
        left, top, right, bottom = box or (0, 0, self.width, self.height)
        for y in range(max(0, int(top)), min(self.height, math.ceil(bottom))):
            for x in range(max(0, int(left)), min(self.width, math.ceil(right))):
                hits = sum(inside(x + dx, y + dy) for dy in SAMPLES for dx in SAMPLES)
                if hits:
                    self.blend(x, y, color, alpha * hits / 16)

    def rect(self, left, top, right, bottom, color, radius=0.0, alpha=1.0):
        def inside(x, y):
            dx = max(left + radius - x, x - right + radius, 0)
            dy = max(top + radius - y, y - bottom + radius, 0)
            return left <= x <= right and top <= y <= bottom and dx * dx + dy * dy <= radius * radius + 1e-9
        self.fill(inside, color, alpha, (left, top, right, bottom))

    def frame(self, left, top, right, bottom, color, thick=1.0, radius=0.0, alpha=1.0):
        def within(x, y, inset):
            r = max(radius - inset, 0)
            dx = max(left + inset + r - x, x - right + inset + r, 0)
            dy = max(top + inset + r - y, y - bottom + inset + r, 0)
            return (left + inset <= x <= right - inset and top + inset <= y <= bottom - inset
                    and dx * dx + dy * dy <= r * r + 1e-9)
        self.fill(lambda x, y: within(x, y, 0) and not within(x, y, thick), color, alpha, (left, top, right, bottom))

    def disc(self, cx, cy, radius, color, alpha=1.0):
        self.fill(lambda x, y: (x - cx) ** 2 + (y - cy) ** 2 <= radius ** 2, color, alpha,
                  (cx - radius, cy - radius, cx + radius, cy + radius))

    def ring(self, cx, cy, radius, thick, color, start=0.0, end=360.0):
        def inside(x, y):
            if not (radius - thick) ** 2 <= (x - cx) ** 2 + (y - cy) ** 2 <= radius ** 2:
                return False
            return end - start >= 360 or (math.degrees(math.atan2(cy - y, x - cx)) - start) % 360 <= end - start
        self.fill(inside, color, 1.0, (cx - radius, cy - radius, cx + radius, cy + radius))

    def line(self, points, color, thick=1.4, alpha=1.0):
        def inside(x, y):
            for (x1, y1), (x2, y2) in zip(points, points[1:]):
                dx, dy = x2 - x1, y2 - y1
                length = dx * dx + dy * dy
                t = max(0, min(1, ((x - x1) * dx + (y - y1) * dy) / length)) if length else 0
                if (x - x1 - t * dx) ** 2 + (y - y1 - t * dy) ** 2 <= thick * thick / 4:
                    return True
            return False
        xs, ys = [p[0] for p in points], [p[1] for p in points]
        self.fill(inside, color, alpha, (min(xs) - thick, min(ys) - thick, max(xs) + thick, max(ys) + thick))

    def shape(self, points, color, alpha=1.0):
        def inside(x, y):
            odd = False
            for (x1, y1), (x2, y2) in zip(points, points[1:] + points[:1]):
                if (y1 > y) != (y2 > y) and x < (x2 - x1) * (y - y1) / (y2 - y1) + x1:
                    odd = not odd
            return odd
        xs, ys = [p[0] for p in points], [p[1] for p in points]
        self.fill(inside, color, alpha, (min(xs), min(ys), max(xs), max(ys)))

    def text(self, text, x, y, height, color, thick=1.4):
        """Letters of strokes; (x, y) is the top left corner. Answers where the next letter begins."""
        for letter in text:
            strokes, width = LETTERS[letter]
            for stroke in strokes:
                self.line([(x + px * height, y + py * height) for px, py in stroke], color, thick)
            x += (width + 0.28) * height
        return x

    def put(self, other, x, y):
        for row in range(other.height):
            for column in range(other.width):
                r, g, b, a = other.pixels[row][column]
                if a and 0 <= x + column < self.width and 0 <= y + row < self.height:
                    self.blend(x + column, y + row, (r, g, b), a)

    def keyed(self, mask, ground=DARK):
        """For lists that cut out one colour: edges are mixed with the ground that they will stand on."""
        out = Picture(self.width, self.height)
        for y, row in enumerate(self.pixels):
            for x, (r, g, b, a) in enumerate(row):
                color = mask if a < 0.3 else [round(c * a + d * (1 - a)) for c, d in zip((r, g, b), ground)]
                out.pixels[y][x] = (*color, 1.0)
        return out

    def rgba(self, y):
        return b''.join(bytes((round(r), round(g), round(b), round(a * 255))) for r, g, b, a in self.pixels[y])

    def save(self, path, alpha=True):
        rows = [self.rgba(y) for y in range(self.height)]
        if not alpha:
            rows = [bytes(b for i, b in enumerate(row) if i % 4 != 3) for row in rows]
        content = zlib.compress(b''.join(b'\0' + row for row in rows), 9)
        with create(path) as file:
            file.write(b'\x89PNG\r\n\x1a\n')
            header = struct.pack('>IIBBBBB', self.width, self.height, 8, 6 if alpha else 2, 0, 0, 0)
            for kind, data in ((b'IHDR', header), (b'IDAT', content), (b'IEND', b'')):
                file.write(struct.pack('>I', len(data)) + kind + data + struct.pack('>I', zlib.crc32(kind + data)))

    def save_icon(self, path, hot_spot=None):
        """An ICO file, or a CUR file when there is a hot spot."""
        rows = [self.rgba(y) for y in reversed(range(self.height))]
        color = b''.join(bytes((row[i + 2], row[i + 1], row[i], row[i + 3]))
                         for row in rows for i in range(0, len(row), 4))
        stride = (self.width + 31) // 32 * 4
        mask = bytearray()
        for row in rows:
            bits = bytearray(stride)
            for x in range(self.width):
                if row[x * 4 + 3] < 128:
                    bits[x // 8] |= 128 >> x % 8
            mask += bits
        size = len(color) + len(mask)
        bitmap = struct.pack('<IiiHHIIiiII', 40, self.width, self.height * 2, 1, 32, 0, size, 0, 0, 0, 0)
        bitmap += color + bytes(mask)
        first, second = hot_spot or (1, 32)
        with create(path) as file:
            file.write(struct.pack('<HHH', 0, 2 if hot_spot else 1, 1))
            file.write(struct.pack('<BBBBHHII', self.width, self.height, 0, 0, first, second, len(bitmap), 22))
            file.write(bitmap)


def create(path):
    os.makedirs(os.path.dirname(path), exist_ok=True)
    return open(path, 'wb')


LETTERS = {
    '0': ([[(0, 0.2), (0.2, 0), (0.35, 0), (0.55, 0.2), (0.55, 0.8), (0.35, 1), (0.2, 1), (0, 0.8), (0, 0.2)]], 0.55),
    '1': ([[(0.08, 0.2), (0.32, 0), (0.32, 1)]], 0.4),
    '2': ([[(0, 0.2), (0.15, 0), (0.4, 0), (0.55, 0.2), (0.5, 0.45), (0, 1), (0.55, 1)]], 0.55),
    '3': ([[(0, 0.05), (0.52, 0.0), (0.25, 0.4), (0.5, 0.5), (0.55, 0.8), (0.35, 1), (0.12, 1), (0, 0.88)]], 0.55),
    '4': ([[(0.42, 1), (0.42, 0), (0, 0.7), (0.58, 0.7)]], 0.58),
    '5': ([[(0.52, 0), (0.06, 0), (0.02, 0.45), (0.35, 0.4), (0.55, 0.65), (0.4, 1), (0, 0.95)]], 0.55),
    '6': ([[(0.48, 0.02), (0.1, 0.35), (0, 0.75), (0.2, 1), (0.4, 1), (0.55, 0.75), (0.4, 0.48), (0.05, 0.6)]], 0.55),
    '7': ([[(0, 0), (0.55, 0), (0.2, 1)]], 0.55),
    '8': ([[(0.28, 0.45), (0.05, 0.28), (0.15, 0), (0.42, 0), (0.5, 0.28), (0.28, 0.45), (0, 0.75), (0.12, 1),
            (0.43, 1), (0.55, 0.75), (0.28, 0.45)]], 0.55),
    '9': ([[(0.5, 0.4), (0.15, 0.52), (0, 0.25), (0.15, 0), (0.35, 0), (0.55, 0.25), (0.45, 0.65), (0.1, 0.98)]],
          0.55),
    'A': ([[(0, 1), (0.35, 0), (0.7, 1)], [(0.14, 0.65), (0.56, 0.65)]], 0.7),
    'E': ([[(0.55, 0), (0, 0), (0, 1), (0.55, 1)], [(0, 0.5), (0.48, 0.5)]], 0.55),
    'G': ([[(0.6, 0.15), (0.4, 0), (0.2, 0), (0, 0.25), (0, 0.75), (0.2, 1), (0.45, 1), (0.6, 0.8), (0.6, 0.55),
            (0.35, 0.55)]], 0.6),
    'L': ([[(0, 0), (0, 1), (0.5, 1)]], 0.5),
    'M': ([[(0, 1), (0, 0), (0.4, 0.6), (0.8, 0), (0.8, 1)]], 0.8),
    'O': ([[(0, 0.3), (0.2, 0), (0.5, 0), (0.7, 0.3), (0.7, 0.7), (0.5, 1), (0.2, 1), (0, 0.7), (0, 0.3)]], 0.7),
    'R': ([[(0, 1), (0, 0), (0.4, 0), (0.55, 0.15), (0.55, 0.38), (0.4, 0.52), (0, 0.52)], [(0.28, 0.52), (0.58,
            1)]], 0.58),
    'S': ([[(0.55, 0.12), (0.4, 0), (0.15, 0), (0, 0.15), (0.05, 0.42), (0.5, 0.58), (0.55, 0.85), (0.4, 1),
            (0.15, 1), (0, 0.88)]], 0.55),
    'T': ([[(0, 0), (0.6, 0)], [(0.3, 0), (0.3, 1)]], 0.6),
    'V': ([[(0, 0), (0.35, 1), (0.7, 0)]], 0.7),
    '%': ([[(0.05, 1), (0.6, 0)], [(0.1, 0.1), (0.1, 0.25)], [(0.55, 0.75), (0.55, 0.9)]], 0.65),
    '?': ([[(0, 0.2), (0.15, 0), (0.4, 0), (0.55, 0.2), (0.5, 0.4), (0.28, 0.55), (0.28, 0.7)], [(0.28, 0.95), (0.28,
            1)]],
          0.55),
    '!': ([[(0.1, 0), (0.1, 0.65)], [(0.1, 0.95), (0.1, 1)]], 0.2),
    'i': ([[(0.1, 0), (0.1, 0.05)], [(0.1, 0.35), (0.1, 1)]], 0.2),
}


# Signs in a square of the given size with its corner at (x, y).

def arrow(p, x, y, size, color, up=True):
    points = [(0.5, 0.06), (0.94, 0.52), (0.68, 0.52), (0.68, 0.94), (0.32, 0.94), (0.32, 0.52), (0.06, 0.52)]
    p.shape([(x + a * size, y + (b if up else 1 - b) * size) for a, b in points], color)


def star(p, x, y, size, color):
    corners = []
    for i in range(10):
        radius = size * (0.5 if i % 2 == 0 else 0.21)
        angle = math.pi * i / 5 - math.pi / 2
        corners.append((x + size / 2 + radius * math.cos(angle), y + size * 0.53 + radius * math.sin(angle)))
    p.shape(corners, color)


def diamond(p, x, y, size, color):
    p.shape([(x + size / 2, y), (x + size, y + size / 2), (x + size / 2, y + size), (x, y + size / 2)], color)


def triangle(p, x, y, size, color, up=True):
    points = [(0.5, 0.1), (1, 0.9), (0, 0.9)]
    p.shape([(x + a * size, y + (b if up else 1 - b) * size) for a, b in points], color)


def flag(p, x, y, size, color):
    p.line([(x + size * 0.2, y + size * 0.05), (x + size * 0.2, y + size * 0.95)], color, size * 0.1)
    p.shape([(x + size * 0.2, y + size * 0.08), (x + size * 0.95, y + size * 0.32), (x + size * 0.2,
            y + size * 0.58)], color)


def cross(p, x, y, size, color, thick=1.5):
    p.line([(x, y), (x + size, y + size)], color, thick)
    p.line([(x + size, y), (x, y + size)], color, thick)


def plus(p, x, y, size, color, thick=1.5):
    p.line([(x + size / 2, y), (x + size / 2, y + size)], color, thick)
    p.line([(x, y + size / 2), (x + size, y + size / 2)], color, thick)


def minus(p, x, y, size, color, thick=1.5):
    p.line([(x, y + size / 2), (x + size, y + size / 2)], color, thick)


def tick(p, x, y, size, color, thick=1.7):
    p.line([(x, y + size * 0.55), (x + size * 0.38, y + size * 0.9), (x + size, y + size * 0.15)], color, thick)


def disc(p, x, y, size, color):
    p.disc(x + size / 2, y + size / 2, size / 2, color)


def ring(p, x, y, size, color):
    p.ring(x + size / 2, y + size / 2, size / 2, 1.6, color)


def square(p, x, y, size, color):
    p.rect(x, y, x + size, y + size, color, 1.5)


def badge(p, x, y, size, text, color, ink=WHITE):
    """A letter in a disc."""
    disc(p, x, y, size, color)
    height = size * 0.5
    width = (sum(LETTERS[letter][1] + 0.28 for letter in text) - 0.28) * height
    p.text(text, x + (size - width) / 2, y + size * 0.25, height, ink, size / 11)


def sheet(p, x, y, size, color):
    p.frame(x + size * 0.12, y, x + size * 0.88, y + size, color, 1.3, 1.5)
    for at in (0.3, 0.52, 0.74):
        p.line([(x + size * 0.3, y + size * at), (x + size * 0.7, y + size * at)], color, 1.1)


def bell(p, x, y, size, color):
    p.shape([(x + size * a, y + size * b) for a, b in
             ((0.5, 0.04), (0.74, 0.2), (0.8, 0.6), (0.95, 0.78), (0.05, 0.78), (0.2, 0.6), (0.26, 0.2))], color)
    p.disc(x + size / 2, y + size * 0.86, size * 0.12, color)


def candles(p, x, y, size, rising, falling):
    for left, top, bottom, color in ((0.05, 0.35, 0.85, falling), (0.4, 0.15, 0.65, rising), (0.75, 0.3, 0.75, rising)):
        p.rect(x + size * left, y + size * top, x + size * (left + 0.2), y + size * bottom, color)
        middle = x + size * (left + 0.1)
        p.line([(middle, y + size * (top - 0.13)), (middle, y + size * (bottom + 0.13))], color, 1)


def face(p, x, y, size, color, smiles):
    disc(p, x, y, size, color)
    for at in (0.33, 0.67):
        p.disc(x + size * at, y + size * 0.38, size * 0.07, BLACK)
    bend = 0.12 if smiles else -0.1
    middle = 0.64 if smiles else 0.74
    p.line([(x + size * 0.28, y + size * middle), (x + size * 0.5, y + size * (middle + bend)),
            (x + size * 0.72, y + size * middle)], BLACK, max(1.0, size / 14))


def strip(cells, width, height, total, mask, ground=DARK):
    """Cells side by side; each is a function that draws into a picture of its own."""
    out = Picture(total, height)
    for number, cell in enumerate(cells):
        one = Picture(width, height)
        cell(one)
        out.put(one, number * width, 0)
    return out.keyed(mask, ground)


def bitmap(number, picture):
    picture.save(os.path.join(HERE, 'pictures', f'bitmap{number}.png'), alpha=False)


# The drawing tools, 19 x 17, in the order that their palette expects.
def tools():
    def lines(*strokes, color=TEXT):
        def draw(p):
            for stroke in strokes:
                p.line(stroke, color, 1.3)
        return draw

    def mixed(*strokes):
        def draw(p):
            for stroke, color in strokes:
                p.line(stroke, color, 1.3)
        return draw

    def arc(p, cx, cy, radius, start, end):
        p.ring(cx, cy, radius, 1.4, TEXT, start, end)

    def dots(p, *points):
        for x, y in points:
            p.disc(x, y, 1.7, BLUE)

    def segment(p):
        p.line([(4, 13), (15, 4)], TEXT, 1.3)
        dots(p, (4, 13), (15, 4))

    def regression(p):
        p.line([(2, 13), (17, 4)], TEXT, 1.3)
        dots(p, (5, 9), (8, 12), (11, 6), (14, 8))

    def save(p):
        p.frame(4, 3, 15, 14, TEXT, 1.3, 1.5)
        p.rect(7, 3, 12, 7, TEXT)
        p.rect(6, 10, 13, 14, TEXT, 0, 0.6)

    def remove(p):
        p.line([(4, 5), (15, 5)], TEXT, 1.4)
        p.line([(8, 3.4), (11, 3.4)], TEXT, 1.4)
        p.frame(5.5, 5, 13.5, 15, TEXT, 1.3, 1)
        p.line([(9.5, 7.5), (9.5, 12.5)], TEXT, 1.1)

    def pointer(p):
        p.shape([(6, 2), (6, 14), (9, 11.4), (11, 15.4), (13, 14.4), (11, 10.6), (14.4, 10.2)], TEXT)

    def straight(p):
        p.line([(1.5, 15), (17.5, 2)], TEXT, 1.3)
        dots(p, (7, 10.5), (12.5, 6.1))

    return [
        pointer,
        lines([(3, 15), (17, 2)], [(3, 15), (17, 7)], [(3, 15), (17, 12)]),
        lines([(3, 15), (6, 2)], [(3, 15), (12, 2)], [(3, 15), (17, 4)], [(3, 15), (17, 9)], [(3, 15), (17, 13)]),
        segment,
        straight,
        lines([(2, 11), (13, 2)], [(6, 15), (17, 6)]),
        mixed(([(2, 3), (17, 3)], TEXT), ([(2, 8), (17, 8)], YELLOW), ([(2, 11), (17, 11)], YELLOW), ([(2, 14), (17,
                14)], TEXT)),
        lines([(2, 3), (17, 3)], [(2, 14), (17, 14)], [(4, 14), (9, 3), (14, 14)]),
        mixed(([(2, 3), (17, 3)], TEXT), ([(2, 6.7), (17, 6.7)], BLUE), ([(2, 10.4), (17, 10.4)], BLUE), ([(2, 14),
                (17, 14)], TEXT)),
        regression,
        mixed(([(2, 12), (17, 5)], TEXT), ([(2, 9), (17, 2)], BLUE), ([(2, 15), (17, 8)], BLUE)),
        mixed(([(2, 12), (17, 5)], YELLOW), ([(2, 8), (17, 1.5)], TEXT), ([(2, 15.5), (17, 8.5)], TEXT)),
        lines([(3, 2), (3, 15)], [(7.3, 2), (7.3, 15)], [(11.6, 2), (11.6, 15)], [(16, 2), (16, 15)]),
        lines([(3, 2), (3, 15)], [(5, 2), (5, 15)], [(9, 2), (9, 15)], [(16, 2), (16, 15)], color=YELLOW),
        lambda p: p.text('A', 6, 4, 10, TEXT, 1.5),
        lambda p: p.frame(3, 4, 16, 13.5, TEXT, 1.4),
        lambda p: arc(p, 9.5, 12, 7, 0, 180),
        lambda p: (arc(p, 9.5, 13, 7.5, 0, 180), arc(p, 9.5, 13, 4.5, 0, 180)),
        lambda p: ring(p, 3.5, 2.5, 12, TEXT),
        lambda p: (p.line([(3, 14), (14, 4)], TEXT, 1.5), p.shape([(16.5, 2), (9.5, 3.8), (14.6, 9)], TEXT)),
        lambda p: arrow(p, 4, 2.5, 12, RED),
        lambda p: arrow(p, 4, 2.5, 12, GREEN, False),
        remove,
        lines([(2, 8.5), (17, 8.5)]),
        save,
    ]


def bitmaps():
    at = lambda draw, *more: lambda p: draw(p, 2, 2, 12, *more)

    # Play, pause, stop, one step back, one step forward.
    bitmap(3032, strip([
        lambda p: p.shape([(4, 3), (13, 8), (4, 13)], TEXT),
        lambda p: (p.rect(4, 3, 7, 13, TEXT), p.rect(9, 3, 12, 13, TEXT)),
        lambda p: p.rect(4, 4, 12, 12, TEXT),
        lambda p: (p.rect(3, 3, 5, 13, TEXT), p.shape([(13, 3), (6, 8), (13, 13)], TEXT)),
        lambda p: (p.rect(11, 3, 13, 13, TEXT), p.shape([(3, 3), (10, 8), (3, 13)], TEXT)),
    ], 16, 16, 80, MAGENTA))
    bitmap(3034, strip([lambda p, c=c, up=up: triangle(p, 1, 0, 6, c, up)
                        for c, up in ((RED, True), (GREEN, False), (GREY, True), (GREY, False))], 9, 6, 38, MAGENTA))

    # Titles and trading signals: 1 overlay, 7 coloured bars, 8 and 9 open, 12 and 13 close; 10, 11, 14, 15 selected.
    def signal(color, up, hollow, selected):
        def draw(p):
            if selected:
                p.rect(0.5, 0.5, 15.5, 15.5, BLUE, 3, 0.55)
            arrow(p, 2, 2, 12, color, up)
            if hollow:
                arrow(p, 5, 5.4 if up else 4.6, 6, DARK, up)
        return draw
    bitmap(3035, strip([
        at(badge, 'i', BLUE),
        lambda p: (p.line([(2, 11), (6, 6), (10, 9), (14, 3)], YELLOW, 1.5), p.line([(2, 13), (7, 11), (14, 12)],
                BLUE, 1.5)),
        at(badge, '%', RED), at(flag, YELLOW), at(diamond, PURPLE), at(star, YELLOW), at(bell, YELLOW),
        at(candles, RED, GREEN),
        signal(RED, True, False, False), signal(GREEN, False, False, False),
        signal(RED, True, False, True), signal(GREEN, False, False, True),
        signal(RED, True, True, False), signal(GREEN, False, True, False),
        signal(RED, True, True, True), signal(GREEN, False, True, True),
    ], 16, 16, 256, MAGENTA))

    # All securities, one security, chosen.
    bitmap(3036, strip([
        lambda p: [p.line([(3, y), (13, y)], TEXT, 1.5) for y in (4, 8, 12)],
        at(sheet, TEXT), at(tick, GREEN)], 16, 16, 48, MAGENTA))
    bitmap(3037, strip([at(sheet, BLUE), at(bell, YELLOW), at(badge, '!', RED)], 16, 16, 48, MAGENTA))

    icons = tools()
    bitmap(3050, strip(icons, 19, 17, 478, MAGENTA))
    wide = Picture(1689, 17)
    for i in range(88):
        one = Picture(19, 17)
        icons[i % len(icons)](one)
        wide.put(one, i * 19, 0)
    bitmap(3161, wide.keyed(MAGENTA))

    # Memo marks: seven signs in four colours.
    signs = (disc, star, flag, diamond, square, lambda p, x, y, s, c: triangle(p, x, y, s, c), bell)
    bitmap(3053, strip([lambda p, s=s, c=c: s(p, 4, 4, 15, c) for c in (RED, YELLOW, GREEN, BLUE) for s in signs],
                       23, 23, 644, MAGENTA))
    for number, size, smiles in ((3054, 32, True), (3057, 32, False), (3055, 16, True)):
        one = Picture(size, size)
        face(one, 1, 1, size - 2, YELLOW, smiles)
        bitmap(number, one.keyed(MAGENTA))

    frame = Picture(32, 36)
    frame.rect(1, 1, 31, 35, (52, 69, 96), 3)
    frame.frame(1, 1, 31, 35, (100, 140, 200), 1, 3)
    bitmap(3056, frame.keyed(WHITE))
    bitmap(3058, strip([
        lambda p: [p.line([(2, 3 + 2.6 * i), (2 + w, 3 + 2.6 * i)], YELLOW, 1.6) for i, w in enumerate((4, 8, 12, 9,
                5))],
        lambda p: p.shape([(8, 1), (12, 7), (13, 12), (10, 16), (6, 16), (3, 12), (4, 8), (6, 9)], RED),
        at(ring, BLUE), at(badge, '?', GREY)], 16, 17, 64, (0, 128, 128)))

    # Ten signs in three colours; black is cut out.
    shapes = (disc, square, diamond, triangle, lambda p, x, y, s, c: triangle(p, x, y, s, c, False), ring, star, flag,
              lambda p, x, y, s, c: plus(p, x + 1, y + 1, s - 2, c, 2), lambda p, x, y, s, c: cross(p, x + 1, y + 1,
                      s - 2, c, 2))
    bitmap(3151, strip([at(s, c) for c in (RED, GREEN, YELLOW) for s in shapes], 16, 16, 480, BLACK))

    panel = Picture(172, 146, PANEL)
    panel.frame(0, 0, 172, 146, (100, 140, 200))
    panel.rect(1, 1, 171, 22, (44, 58, 82))
    bitmap(3153, panel)

    # The icons of DRAWICON, from number 1.
    bitmap(3155, strip([
        at(arrow, RED), at(arrow, GREEN, False), at(face, YELLOW, True), at(face, BLUE, False), at(star, YELLOW),
        at(flag, RED), at(flag, GREEN), at(disc, RED), at(disc, GREEN), at(diamond, PURPLE),
        lambda p: plus(p, 3, 3, 10, RED, 2.4), lambda p: minus(p, 3, 3, 10, GREEN, 2.4), at(tick, YELLOW),
        at(badge, '!', RED), at(badge, '?', BLUE)], 16, 16, 240, MAGENTA))
    colors = (RED, (240, 130, 40), (206, 150, 20), GREEN, (20, 160, 160), BLUE, PURPLE, (220, 80, 150), GREY, (150,
            100, 60), BLUE)
    bitmap(3156, strip([lambda p, t=t, c=c: badge(p, 1, 1, 14, t, c) for t, c in zip('123456789AT', colors)],
                       16, 16, 176, MAGENTA))


def cursors():
    def outlined(strokes, thick=2.0, color=WHITE):
        p = Picture(32, 32)
        for stroke in strokes:
            p.line(stroke, BLACK, thick + 2)
        for stroke in strokes:
            p.line(stroke, color, thick)
        return p

    def hand(closed):
        p = Picture(32, 32)
        fingers = [(9, 12), (13, 11), (17, 11), (21, 13)] if closed else [(9, 9), (13, 5), (17, 5), (21, 8)]
        for grow, color in ((1, BLACK), (0, WHITE)):
            for x, top in fingers:
                p.rect(x - grow, top - grow, x + 3.4 + grow, 22 + grow, color, 1.7 + grow)
            p.rect(8 - grow, 15 - grow, 24.5 + grow, 27 + grow, color, 5 + grow)
        for x, top in fingers[1:]:
            p.line([(x - 0.3, max(top + 3, 12)), (x - 0.3, 16)], BLACK, 0.8)
        return p

    def pointing():
        p = Picture(32, 32)
        for grow, color in ((1, BLACK), (0, WHITE)):
            p.rect(10 - grow, 3 - grow, 13.6 + grow, 20 + grow, color, 1.8 + grow)
            for x, top in ((14, 10), (18, 11), (21.6, 13)):
                p.rect(x - grow, top - grow, x + 3.4 + grow, 20 + grow, color, 1.7 + grow)
            p.shape([(x, y) for x, y in ((9.5 - grow, 15), (5 - grow, 14 - grow), (5 - grow, 17), (11, 26 + grow),
                    (22, 26 + grow),
                                         (25 + grow, 18), (25 + grow, 15))], color)
        return p

    four_ways = [[(16, 4), (16, 28)], [(4, 16), (28, 16)], [(13, 7), (16, 4), (19, 7)], [(13, 25), (16, 28), (19, 25)],
                 [(7, 13), (4, 16), (7, 19)], [(25, 13), (28, 16), (25, 19)]]
    pen = [[(4, 28), (7, 20), (21, 6), (26, 11), (12, 25), (4, 28)], [(7, 20), (12, 25)]]
    up = [[(16, 5), (16, 27)], [(9, 12), (16, 5), (23, 12)]]
    down = [[(16, 27), (16, 5)], [(9, 20), (16, 27), (23, 20)]]
    anchor = [[(16, 6), (16, 12)], [(16, 20), (16, 26)], [(6, 16), (12, 16)], [(20, 16), (26, 16)],
              [(13, 13), (19, 13), (19, 19), (13, 19), (13, 13)]]
    frame = [[(6, 12), (6, 6), (12, 6)], [(20, 6), (26, 6), (26, 12)], [(26, 20), (26, 26), (20, 26)],
             [(12, 26), (6, 26), (6, 20)], [(16, 12), (16, 20)], [(12, 16), (20, 16)]]
    for number, picture, hot_spot in (
            (106, pointing(), (11, 3)), (3045, outlined(anchor, 1.6), (16, 16)), (3046, outlined(four_ways), (16, 16)),
            (3047, outlined(pen, 1.6), (4, 28)), (3048, outlined(down), (16, 27)), (3049, outlined(up), (16, 5)),
            (3060, hand(False), (16, 16)), (3061, hand(True), (16, 16)), (3065, hand(True), (16, 16)),
            (3152, outlined(frame, 2.0, YELLOW), (16, 16))):
        picture.save_icon(os.path.join(HERE, 'pictures', f'cursor{number}.cur'), hot_spot)


def skin(path, width, height, draw=None, color=None):
    picture = Picture(width, height, color)
    if draw:
        draw(picture)
    picture.save(os.path.join(SKIN, path))


def states(path, width, height, draw, names=('normal', 'over', 'down')):
    """The same sign in the three looks of a button: plain, under the mouse, pressed."""
    for name, alpha, ink in zip(names, (0.0, 0.12, 0.2), (TEXT, WHITE, WHITE)):
        def one(p):
            if alpha:
                p.rect(0, 0, width, height, WHITE, 3, alpha)
            draw(p, ink)
        skin(f'{path}_{name}.png', width, height, one)


def menu_bar():
    def background(p):
        p.rect(0, 30, 8, 31, market('ground'))
    skin('MenuBar/menu_bar_background.png', 8, 31, background, PANEL)
    skin('MenuBar/menu_bar_item_normal.png', 16, 23)
    skin('MenuBar/menu_bar_item_over.png', 16, 23, lambda p: p.rect(0, 0, 16, 23, WHITE, 3, 0.12))
    skin('MenuBar/menu_bar_item_down.png', 16, 23, lambda p: p.rect(0, 0, 16, 23, BLUE, 3, 0.75))
    skin('MenuBar/menu_bar_separator.png', 1, 15, None, EDGE)

    def restore(p, ink):
        p.frame(9, 8, 17, 16, ink)
        p.line([(11.5, 7.5), (11.5, 5.5), (19.5, 5.5), (19.5, 13.5), (17.5, 13.5)], ink, 1)
    window = {
        'close': lambda p, ink: cross(p, 10, 6.5, 9, ink, 1.3),
        'max': lambda p, ink: p.frame(9, 6, 19, 16, ink),
        'restore': restore,
        'min': lambda p, ink: p.rect(9, 11, 19, 12, ink),
        'show': lambda p, ink: p.line([(9.5, 8.5), (14, 13), (18.5, 8.5)], ink, 1.4),
        'hide': lambda p, ink: p.line([(9.5, 13), (14, 8.5), (18.5, 13)], ink, 1.4),
    }
    for name, draw in window.items():
        states(f'MenuBar/top_btn_{name}', 28, 22, draw)
    for state, color in (('over', RED), ('down', (180, 44, 40))):  # closing is red
        def close(p):
            p.rect(0, 0, 28, 22, color, 3)
            window['close'](p, WHITE)
        skin(f'MenuBar/top_btn_close_{state}.png', 28, 22, close)

    def logo(p):
        p.shape([(2, 3), (6, 3), (9, 11), (12, 3), (16, 3), (11, 16), (7, 16)], RED)
        p.shape([(12, 3), (16, 3), (11, 16), (9, 11)], YELLOW)
        p.text('VELMORA', 23, 5, 10, TEXT, 1.5)
    skin('MenuBar/logo.png', 98, 20, logo)


def reports():
    folder, accent = 'Diagram/QuoteReport/', market('accent_line')
    skin(folder + 'arrowUp.png', 9, 5, lambda p: p.shape([(0, 5), (9, 5), (4.5, 0)], accent))
    skin(folder + 'arrowDown.png', 9, 5, lambda p: p.shape([(0, 0), (9, 0), (4.5, 5)], accent))
    skin(folder + 'tabDownBackground.png', 8, 26, lambda p: p.rect(0, 0, 8, 1, market('ground')), PANEL)

    def active(p):
        p.rect(0, 0, 12, 24, market('ground'))
        p.rect(0, 24, 12, 26, accent)
    skin(folder + 'tabDownItemNormal.png', 12, 26, lambda p: p.rect(11, 7, 12, 20, EDGE))
    skin(folder + 'tabDownItemOver.png', 12, 26, lambda p: p.rect(0, 1, 12, 26, WHITE, 0, 0.08))
    skin(folder + 'tabDownItemDown.png', 12, 26, active)
    for state, ink in (('Normal', GREY), ('Over', TEXT), ('Down', WHITE)):
        skin(f'{folder}tabDownArrow{state}.png', 20, 26, lambda p: p.line([(5.5, 15), (9, 11.5), (12.5, 15)], ink, 1.3))


def icon(p, name, x, y, ink):
    """One of the family, 16 x 16."""
    for stroke in LOOK['icons'][name]:
        p.line([(x + float(a), y + float(b)) for a, b in (point.split(',') for point in stroke.split())], ink, 1.2)


def diagrams():
    ground, face, accent = market('ground'), market('face'), market('accent_line')
    tab = 'Diagram/Tab/'
    skin(tab + 'horBackground.png', 8, 24, None, face)
    skin(tab + 'verBackground.png', 24, 8, None, face)
    skin(tab + 'itemNormal.png', 12, 12)
    skin(tab + 'itemDown.png', 12, 12, None, ground)
    skin(tab + 'itemLine.png', 2, 2, None, accent)
    skin(tab + 'setting.png', 16, 16, lambda p: icon(p, 'gear', 0, 0, market('icon')))
    skin('Diagram/Title/titlenormal_bg.png', 8, 24, None, PANEL)

    bar = 'Diagram/Separator/'
    skin(bar + 'horBackground.png', 8, 7, lambda p: p.rect(0, 1, 8, 6, face), ground)
    skin(bar + 'verBackground.png', 7, 8, lambda p: p.rect(1, 0, 6, 8, face), ground)
    skin(bar + 'horSeparator.png', 8, 3, lambda p: p.rect(0, 1, 8, 2, BLACK), face)
    skin(bar + 'verSeparator.png', 3, 8, lambda p: p.rect(1, 0, 2, 8, BLACK), face)

    chart = 'Diagram/TechKLine/'
    skin(chart + 'toolbar_bg.png', 8, 26, lambda p: p.rect(0, 0, 8, 1, ground), face)
    skin(chart + 'bar_bg.png', 8, 24, None, face)
    skin(chart + 'bar_Item_normal.png', 48, 24)
    skin(chart + 'bar_Item_over.png', 48, 24, None, market('hovered'))
    skin(chart + 'bar_Item_down.png', 48, 24, lambda p: p.rect(4, 22, 44, 24, accent))
    skin(chart + 'index_close.png', 12, 12, lambda p: cross(p, 3, 3, 6, GREY, 1.3))
    skin(chart + 'ques21.png', 21, 21, lambda p: badge(p, 2.5, 2.5, 16, '?', (70, 82, 104)))
    skin(chart + 'ques.png', 14, 14, lambda p: badge(p, 0.5, 0.5, 13, '?', (70, 82, 104)))
    skin(chart + 'icon_G.png', 16, 16, lambda p: badge(p, 0.5, 0.5, 15, 'G', RED))
    skin(chart + 'icon_S.png', 16, 16, lambda p: badge(p, 0.5, 0.5, 15, 'S', GREEN))

    # The boxes of buttons under the mouse, pressed and switched on.
    boxes = {'over': market('hovered'), 'down': market('pressed'), 'on': market('switched')}
    for state, fill in boxes.items():
        skin(f'{chart}toolbar_item_{state}.png', 12, 20, lambda p: p.rect(0, 0, 12, 20, fill, 2))
    # The star of an own stock has the colour of its name.
    for name, sign, ink in (('addstock', 'star', 'icon'), ('deletestock', 'star', 'self'),
                            ('addplate', 'folder', 'icon'), ('starewarn', 'bell', 'icon'),
                            ('zg', 'research', 'icon'), ('stockcontest', 'cup', 'icon')):
        for state in ('normal', 'over', 'down'):
            def button(p):
                if state != 'normal':
                    p.rect(0, 0, 22, 20, boxes[state], 2)
                icon(p, sign, 3, 2, WHITE if state != 'normal' and ink == 'icon' else market(ink))
            skin(f'{chart}btn_{name}_{state}.png', 22, 20, button)
    states(chart + 'btn_block_zk', 12, 20, lambda p, ink: p.shape([(3, 8), (9, 8), (6, 12)], ink))


def keyboard_wizard():
    folder = 'KeyboardWizard/'
    skin(folder + 'backgroundBorder.png', 12, 12, lambda p: p.frame(0, 0, 12, 12, (142, 31, 26)), WHITE)
    skin(folder + 'editBackground.png', 268, 36, lambda p: p.rect(14, 27, 234, 28, WHITE, 0, 0.5), (142, 31, 26))
    skin(folder + 'selectHighLight.png', 8, 24, None, (220, 230, 246))
    skin(folder + 'separator.png', 8, 1, None, (222, 224, 230))

    def sign(mark, color):
        def draw(p):
            p.ring(8, 8, 7.5, 1.2, color)
            mark(p, 5, 5, 6, color, 1.5)
        return draw
    skin(folder + 'addToGroup.png', 16, 16, sign(plus, GREEN))
    skin(folder + 'removeFromGroup.png', 16, 16, sign(minus, RED))


def others():
    sad = Picture(48, 48)
    face(sad, 2, 2, 44, YELLOW, False)
    sad.save(os.path.join(SKIN, 'cry_smile.png'))
    close = Picture(16, 16)
    cross(close, 4, 4, 8, WHITE, 1.6)
    close.save_icon(os.path.join(SKIN, 'Icon', 'btn_close.ico'))


if __name__ == '__main__':
    bitmaps()
    cursors()
    menu_bar()
    diagrams()
    reports()
    keyboard_wizard()
    others()
