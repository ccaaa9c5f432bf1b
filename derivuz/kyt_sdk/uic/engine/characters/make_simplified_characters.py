"""Turns OpenCC's table of traditional characters into rows of a C++ table.

usage: make_simplified_characters.py CHARACTERS.txt ROWS.inc
"""
import sys

# Old forms of U+4E7E that the dictionary leaves out.
rows = {"\u4e79": "\u4e7e", "\u4e81": "\u4e7e"}


def is_common(character):
    return "\u4e00" <= character <= "\u9fa5"


source, target = sys.argv[1:]
with open(source, encoding="utf-8") as lines:
    for line in lines:
        traditional, simplified = line.split("\t")
        first_choice = simplified.split()[0]
        if is_common(traditional) and is_common(first_choice):
            rows[traditional] = first_choice

with open(target, "w", encoding="ascii") as table:
    for traditional, simplified in sorted(rows.items()):
        table.write(f"{{0x{ord(traditional):04X}, 0x{ord(simplified):04X}}},\n")
