"""The formatting of balance files: values that fit in one line are written in one, and small values share lines."""
import json

WIDTH = 118


def text_of(records):
    return "[" + ",".join("\n  " + _text(record, 2) for record in records) + "\n]\n"


def _flat(value):
    if isinstance(value, dict):
        return "{" + ", ".join(f'"{name}": {_flat(item)}' for name, item in value.items()) + "}"
    if isinstance(value, list):
        return "[" + ", ".join(map(_flat, value)) + "]"
    return json.dumps(value, ensure_ascii=False)


def _text(value, indent, used=1):
    """`used` is the space for the text before the value in its line, and for the comma after it."""
    flat = _flat(value)
    if indent + used + len(flat) <= WIDTH or not isinstance(value, (dict, list)):
        return flat
    begin, end = "\n" + " " * (indent + 2), "\n" + " " * indent
    if isinstance(value, list):
        return "[" + ",".join(begin + _text(item, indent + 2) for item in value) + end + "]"

    lines, room = [], 0  # `room` is the space left in the last line, before its comma
    for name, item in value.items():
        key = f'"{name}": '
        part = key + _text(item, indent + 2, len(key) + 1)
        if "\n" in part or len(part) + 2 > room:
            lines.append(part)
            room = WIDTH - indent - 3
        else:
            lines[-1] += ", " + part
            room -= 2
        room = 0 if "\n" in part else room - len(part)
    return "{" + begin + ("," + begin).join(lines) + end + "}"
