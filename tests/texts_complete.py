"""Finds keys of texts that the code uses but assets/texts/en.json lacks, keys that occur twice, and translations whose
placeholders differ.

    python3 texts_complete.py PROJECT

Checks every Localised("Key", ...), and every call of a function with a parameter such as titleKey or textKey. For keys
that are built from several strings, some key in the table must begin or end with the literal part.
"""
import json
import re
import sys
from pathlib import Path

KEY_PARAMETER = re.compile(r"\b(title|text|button|message|heading|header|label|name|reason)Key\b")
PLACE = re.compile(r"\{\d\}")
LITERAL = re.compile(r'"((?:[^"\\]|\\.)*)"')


def table(path):
    def unique(pairs):
        keys = [key for key, text in pairs]
        twice = sorted({key for key in keys if keys.count(key) > 1})
        if twice:
            sys.exit(f"{path.name}: more than one text for {', '.join(twice)}")
        return dict(pairs)
    return json.loads(path.read_text(encoding="utf-8"), object_pairs_hook=unique)


def arguments(code, start):
    """The arguments of a call that start at this position."""
    found, depth, at = [""], 0, start
    while at < len(code):
        literal = LITERAL.match(code, at)
        piece = literal[0] if literal else code[at]
        if piece in "([{":
            depth += 1
        elif piece in ")]}":
            if depth == 0:
                return found
            depth -= 1
        if piece == "," and depth == 0:
            found.append("")
        else:
            found[-1] += piece
        at += len(piece)
    return found


def calls(code, name):
    for match in re.finditer(rf"(?<![\w.]){name}\(|(?<=[.>]){name}\(", code):
        yield match.start(), arguments(code, match.end())


def fits(expression, literal, keys):
    before, after = expression[:literal.start()].rstrip(), expression[literal.end():].lstrip(" )")
    if before.endswith("+"):
        return any(key.endswith(literal[1]) for key in keys)
    if after.startswith("+"):
        return any(key.startswith(literal[1]) for key in keys)
    return literal[1] in keys


def translations(project, english):
    """Translations may lack texts, but must have the same placeholders as the English ones."""
    wrong = 0
    for path in sorted((project / "assets/texts").glob("*.json")):
        for key, text in table(path).items():
            if sorted(PLACE.findall(text)) != sorted(PLACE.findall(english.get(key, ""))):
                print(f'{path.name}: "{key}" has other placeholders than in English')
                wrong += 1
    return wrong


def main(project):
    keys = table(project / "assets/texts/en.json")
    sources = {path: re.sub(r"(?<!:)//[^\n]*", "", path.read_text(encoding="utf-8"))
               for path in sorted((project / "src").rglob("*")) if path.suffix in (".h", ".cpp")}
    takers = {("Localised", 0)}
    for code in sources.values():
        for match in re.finditer(r"(\w+)\(", code):
            for place, parameter in enumerate(arguments(code, match.end())):
                if re.match(r"\s*(const )?(std::string|char)", parameter) and KEY_PARAMETER.search(parameter):
                    takers.add((match[1], place))
    missing = translations(project, keys)
    for path, code in sources.items():
        for name, place in sorted(takers):
            for start, given in calls(code, name):
                expression = given[place] if place < len(given) else ""
                for literal in LITERAL.finditer(expression):
                    if literal[1] and not fits(expression, literal, keys):
                        line = code.count("\n", 0, start) + 1
                        print(f'{path.relative_to(project)}:{line}: "{literal[1]}" is missing in assets/texts/en.json')
                        missing += 1
    return missing > 0


sys.exit(main(Path(sys.argv[1])))
