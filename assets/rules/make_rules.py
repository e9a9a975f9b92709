"""Builds the rules of the game from the tables in source/.

    python3 make_rules.py FOLDER

writes battle.json, meta.json, challenges.json and hints.json into that folder. Needs nothing but Python 3.11.
If there is an error in a table, it writes nothing and reports the rule and the key.
"""
import json
import sys
from pathlib import Path

sys.dont_write_bytecode = True
from builder.battle import check_card_pages, make_battle
from builder.meta import CHESTS, make_challenges, make_hints, make_meta
from builder.tables import CARDS, KINGDOMS, ROOT, RUNES, UNITS, fail


def check_texts(meta):
    """Checks that everything in the rules has a name and a description for players."""
    texts = json.loads((ROOT.parent / "texts" / "en.json").read_text(encoding="utf-8"))
    keys = [f"{name}_{part}" for name in [*CARDS, *UNITS, *KINGDOMS] for part in ("Name", "Description")]
    keys += [f"{name}_Name" for name in CHESTS] + [f"RuneName_{rune['id']}" for rune in RUNES.values()]
    keys += [f"RuneDescription_{rune['id']}" for rune in RUNES.values() if "season" in rune]
    keys += [row["Stat"].split(";")[-1] for card in meta["Cards"] for row in card["Stats"] if row["Stat"] != "switchUnit"]
    for key in keys:
        if key not in texts:
            fail("texts/en.json", f"{key} is missing")


def main(folder):
    battle = make_battle()
    meta = make_meta(battle["RulesetVersion"])
    check_card_pages(battle)
    check_texts(meta)
    for name, rules in (("battle", battle), ("meta", meta), ("challenges", make_challenges()), ("hints", make_hints())):
        text = json.dumps(rules, ensure_ascii=False, separators=(",", ":"))
        (folder / f"{name}.json").write_text(text + "\n", encoding="utf-8")
        print(f"{name}.json: {len(text) // 1000} KB")


main(Path(sys.argv[1]))
