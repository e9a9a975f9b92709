"""Generates headers with the ids and names of all cards, units, runes and states in source/.

    python3 make_catalogue.py FOLDER

writes them into that folder. Unchanged headers are not written again, so that other changes of the tables do not cause
a rebuild.
"""
import sys
from pathlib import Path

sys.dont_write_bytecode = True
from builder.tables import CARDS, RUNES, UNITS, UNIVERSAL, fail, table

ORIGIN = "// Generated from the tables in assets/rules/source by assets/rules/make_catalogue.py.\n#pragma once\n"


def in_order(what, rows):
    """The names in order of their ids, starting with None."""
    names = {0: "None"}
    for name, row in rows.items():
        number = row.get("id")
        if not isinstance(number, int):
            free = 1 + max(other.get("id", 0) for other in rows.values())
            fail(what, f"{name} needs an id; the next free one is {free}")
        if number in names:
            fail(what, f"{name} and {names[number]} have the same id, {number}")
        names[number] = name
    missing = [number for number in range(len(names)) if number not in names]
    if missing:
        fail(what, f"ids must be consecutive, but {missing[0]} is missing")
    return [names[number] for number in range(len(names))]


def write(path, text):
    if not path.exists() or path.read_text(encoding="utf-8") != text:
        path.write_text(text, encoding="utf-8")


def enum(head, names):
    return head + " {\n" + "".join(f"  {name},\n" for name in [*names, "Count"]) + "};\n"


def main(folder):
    folder.mkdir(parents=True, exist_ok=True)
    cards = in_order("cards", {name: {"id": number} for number, (name, _) in UNIVERSAL.items()} | CARDS)
    units, runes = in_order("units", UNITS), in_order("runes", RUNES)
    states = ["None", *table("states")["states"].split()]
    head = ORIGIN + '\n#include "catalogue/catalogue.h"\n\n'
    for space, names in (("Card", cards), ("Unit", units), ("Rune", runes)):
        ids = enum("enum Id : int", names)
        write(folder / f"{space.lower()}s.h", f"{head}namespace {space}Id {{\n{ids}}}  // namespace {space}Id\n")
    write(folder / "states.h", head + enum("enum class UnitEffectId : int", states))
    lists = (("Card", cards), ("Unit", units), ("Rune", runes), ("UnitEffect", states))
    write(folder / "names.h", ORIGIN + "\n#include <string_view>\n\n" + "".join(
        f"constexpr std::string_view {what}Names[] = {{\n" + "".join(f'    "{name}",\n' for name in names) + "};\n"
        for what, names in lists))


main(Path(sys.argv[1]))
