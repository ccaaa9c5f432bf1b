"""Reads records from a connection without any code of the library, only with `struct`.

The argument is the port to connect to. A record comes as two frames: its name and its bytes. Each
frame begins with its length. The answer is a line with the values in the record.
"""
import socket
import struct
import sys

# The fields of each record. A number has its letter in `struct`, "t" is a text, and "16s" are 16
# bytes. ("H", [...]) is a list of records and ("H", "s") a list of bytes, each behind its count,
# which is an "H" here.
ACCOUNT = ["t", "H", "H", "I", "I", "I", "Q", "11s"]
APP_HEAD = ["H", "H", "I", "I", "I", "I"]
LAYOUTS = {
    "AccountRecord": ACCOUNT,
    "GameChannelPkgHead": ["I", "H", "I", "I", "I", "H"],
    "CSChannelTransHead": ["H", "I", "B", "13s"],
    "AppRspPkgHead": APP_HEAD + ["H", "H", "H"],
    "AppCallbackPkgHead": APP_HEAD + [("I", "s")],
    "AntiDataRecord": ["B", "t", ("H", "s")],
    "ConfigQueryPkg": ["I", "I", "I", "I", "t", "B", ("I", ["t", "t"])],
    "ConfigQueryRsp": ["I", "I", ("I", ["t", "t", "t"])],
    "AuthTokenReport": ["I", "t", "B"],
    "TicketInfo": ACCOUNT + ["I", "I"],
    "TicketData": ["B", "B", ("H", "s"), "I", ("H", "s")],
    "FeatureValueReport": ["H"] + ["I"] * 6 + [("H", ["I", "I", "I", "Q"])],
    "MetricDescList": [("H", ["I"] * 5 + [("I", "s")])],
    "SdkInitInfoV3": ["I", "t", "t", "t", "B", "B", "B", "I", "Q", "Q", "Q", "Q", "Q", "I", "I",
                      "I", "32s", "t", "H", "28s"],
    "SdkInitResult": ["i", "t"],
}


class Reader:
    def __init__(self, data):
        self.data = data

    def take(self, layout):
        size = struct.calcsize(">" + layout)
        value, = struct.unpack(">" + layout, self.data[:size])
        self.data = self.data[size:]
        return value

    def value(self, layout):
        if layout == "t":
            text = self.take(f"{self.take('I')}s")
            assert text.index(0) == len(text) - 1, "a text ends in its only NUL"
            return text[:-1].decode()
        if isinstance(layout, tuple):
            count = self.take(layout[0])
            if layout[1] == "s":
                return self.take(f"{count}s").hex()
            return [self.record(layout[1]) for _ in range(count)]
        value = self.take(layout)
        return value.hex() if isinstance(value, bytes) else value

    def record(self, layout):
        return [self.value(part) for part in layout]


def frame(stream):
    size = stream.read(4)
    return stream.read(struct.unpack(">I", size)[0]) if size else None


with socket.create_connection(("127.0.0.1", int(sys.argv[1])), timeout=10) as connection:
    stream = connection.makefile("rwb")
    while name := frame(stream):
        reader = Reader(frame(stream))
        values = reader.record(LAYOUTS[name.decode()])
        rest = f" and {len(reader.data)} bytes more" if reader.data else ""
        stream.write(f"{values}{rest}\n".encode())
        stream.flush()
