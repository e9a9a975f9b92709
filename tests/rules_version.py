"""Fails if the version of the rules stays the same when a value changes. Old replays would then play wrongly.

    python3 rules_version.py PROJECT
"""
import sys
from pathlib import Path

sys.path.insert(0, str(Path(sys.argv[1]) / "assets/rules"))
from builder.battle import make_battle
from builder.tables import UNITS

before = make_battle()["RulesetVersion"]
UNITS["Ninja"]["maxHealth"] += 1
if make_battle()["RulesetVersion"] == before:
    sys.exit(f"The version is {before} for different rules")
