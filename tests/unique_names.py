"""Fails if two files define the same type, function or inline variable outside an unnamed namespace.

    python3 unique_names.py PROJECT

The linker keeps only one of two inline definitions and reports nothing. Whether the program then crashes depends on
what the compiler has inlined, so the sources are checked instead of a build.
"""
import re
import sys
from collections import defaultdict
from pathlib import Path

TOKEN = re.compile(r"""//[^\n]* | /\*.*?\*/ | ^[ \t]*\#(?:\\\n|[^\n])* | \[\[\w+\]\]
                       | R"(\w*)\(.*?\)\1" | "(?:\\.|[^"\\])*" | '(?:\\.|[^'\\])*'
                       | (?P<code>\d[\w']* | \w+(?:::\w+)* | \S)""", re.X | re.S | re.M)
CLOSERS = {"(": ")", "{": "}", "<": ">"}
ONE_PER_PROGRAM = {"main", "LLVMFuzzerTestOneInput", "__asan_default_options"}


def after_bracket(tokens, start):
    """The position after the bracket that closes the one at `start`."""
    depth = 0
    for at in range(start, len(tokens)):
        depth += (tokens[at] == tokens[start]) - (tokens[at] == CLOSERS[tokens[start]])
        if depth == 0:
            return at + 1
    return len(tokens)


def declarations(tokens):
    """Yields the namespaces around each declaration, its tokens before the first brace, and whether it has one."""
    namespaces, start, at = [], 0, 0
    while at < len(tokens):
        token, head = tokens[at], tokens[start:at]
        if token == "(":
            at = after_bracket(tokens, at)
        elif token == "{" and "namespace" in head:
            namespaces.append(head[-1] if head[-1] != "namespace" else "")
            start = at = at + 1
        elif token == "}":
            namespaces.pop()
            start = at = at + 1
        elif token in ("{", ";"):
            yield namespaces, head, token == "{"
            start = at = after_bracket(tokens, at) if token == "{" else at + 1
        else:
            at += 1


def parameter_types(tokens):
    """The parameters without their names, default values, const and namespaces."""
    text = " ".join(token.split("::")[-1] for token in tokens if token != "const")
    return re.sub(r"(?<=[\w>&*]) \w+(?: = [^,]*)?(?= ,|$)", "", text).replace(" ", "")


def defined_name(head, has_braces):
    """What a declaration defines for the whole program, or None."""
    while head[:2] == ["template", "<"]:
        head = head[after_bracket(head, 1):]
    if not head or "static" in head:
        return None
    if head[0] in ("struct", "class", "union", "enum"):
        name = re.match(r"(?:\w+ )(?:class )?(\w[\w:]*(?: <.*>)?)", " ".join(head))
        return name[1] if name and has_braces else None
    at = 0
    while at < len(head) and (head[at] not in ("(", "=") or "operator" in head[:at] and head[at] == "="):
        at = after_bracket(head, at) if head[at] == "<" and "operator" not in head[:at] else at + 1
    if at == len(head) or head[at] == "=":
        return re.findall(r"[\w:]+", re.sub(r"\[.*\]", "", " ".join(head[:at])))[-1] if "inline" in head else None
    name = "".join(head[head.index("operator"):at]) if "operator" in head[:at] else head[at - 1]
    is_macro, is_member = at == 1, "::" in name or ":" in head[:at]
    if not has_braces or is_macro or is_member or name in ONE_PER_PROGRAM:
        return None
    return f"{name}({parameter_types(head[at + 1:after_bracket(head, at) - 1])})"


def main(root):
    files = defaultdict(set)
    for folder in ("src", "programs", "tests"):
        for path in (root / folder).rglob("*"):
            if path.suffix not in (".h", ".cpp"):
                continue
            tokens = [match["code"] for match in TOKEN.finditer(path.read_text("utf-8")) if match["code"]]
            for namespaces, head, has_braces in declarations(tokens):
                if "" not in namespaces and (name := defined_name(head, has_braces)):
                    files["::".join(namespaces + [name])].add(str(path.relative_to(root)))
    clashes = {name: places for name, places in files.items() if len(places) > 1}
    for name, places in sorted(clashes.items()):
        print(f"{name} is defined in {' and '.join(sorted(places))}: rename one, or put it in an unnamed namespace")
    return 1 if clashes else 0


if __name__ == "__main__":
    sys.exit(main(Path(sys.argv[1])))
