"""make_database.py STATEMENTS DATABASE: a new SQLite file from a text of statements."""
import os
import sqlite3
import sys

statements, target = sys.argv[1:]
os.makedirs(os.path.dirname(target), exist_ok=True)
beside = target + ".new"
open(beside, "w").close()
database = sqlite3.connect(beside)
with open(statements, encoding="utf-8") as text:
    database.executescript(text.read())
database.close()
os.replace(beside, target)
