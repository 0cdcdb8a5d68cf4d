#!/usr/bin/env python3
"""Writes install/TradeDayFile/YEAR.data: for each month a word whose bit d - 1 says that the exchanges trade on day d.
Add a year when the exchanges have announced its holidays; a year without a file counts Monday to Friday."""

import datetime
import os
import struct

# Weekdays on which Shanghai and Shenzhen are closed, month.day or a range of them.
CLOSED = {
    2018: '1.1 2.15-2.21 4.5 4.6 4.30 5.1 6.18 9.24 10.1-10.5 12.31',
    2019: '1.1 2.4-2.8 4.5 5.1-5.3 6.7 9.13 10.1-10.7',
    2020: '1.1 1.24-1.31 4.6 5.1-5.5 6.25 6.26 10.1-10.8',
    2021: '1.1 2.11-2.17 4.5 5.3-5.5 6.14 9.20 9.21 10.1-10.7',
    2022: '1.3 1.31-2.4 4.4 4.5 5.2-5.4 6.3 9.12 10.3-10.7',
    2023: '1.2 1.23-1.27 4.5 5.1-5.3 6.22 6.23 9.29-10.6',
    2024: '1.1 2.9-2.16 4.4 4.5 5.1-5.3 6.10 9.16 9.17 10.1-10.7',
    2025: '1.1 1.28-2.4 4.4 5.1-5.5 6.2 10.1-10.8',
    2026: '1.1 1.2 2.16-2.23 4.6 5.1-5.5 6.19 9.25 10.1-10.7',
}


def closed_days(year, text):
    days = set()
    for part in text.split():
        first, last = [datetime.date(year, *map(int, end.split('.'))) for end in (part.split('-') * 2)[:2]]
        while first <= last:
            days.add(first)
            first += datetime.timedelta(1)
    return days


folder = os.path.join(os.path.dirname(os.path.abspath(__file__)), '..', '..', 'install', 'TradeDayFile')
os.makedirs(folder, exist_ok=True)
for year, text in CLOSED.items():
    closed = closed_days(year, text)
    months = [0] * 12
    day = datetime.date(year, 1, 1)
    while day.year == year:
        if day.weekday() < 5 and day not in closed:
            months[day.month - 1] |= 1 << (day.day - 1)
        day += datetime.timedelta(1)
    with open(os.path.join(folder, f'{year}.data'), 'wb') as file:
        file.write(struct.pack('<12I', *months))
    print(year, sum(bin(month).count('1') for month in months), 'trading days')
