#!/usr/bin/env python3
"""Prints what the offices' schemas in a folder say of documents: src/exports/document_facts.def."""
import glob
import os
import re
import sys
import xml.etree.ElementTree as ET

XS = "{http://www.w3.org/2001/XMLSchema}"
# The root elements of what employers send
ROOTS = ["pvpoj", "ONZ", "NEMPRI", "podaniOzuspoj", "REGZEC", "PREZEC", "jmhz", "DZMH", "prehledPlatbyZamestnavatele",
         "hromadneOznameniZamestnavatele"]
KINDS = {"string": "text", "token": "text", "boolean": "truth", "date": "date", "dateTime": "time", "decimal": "number", "double": "number",
         "base64Binary": "base64"}  # others are whole numbers
LEAST = {"nonNegativeInteger": "0", "positiveInteger": "1"}
LETTERS = "ŠŚŤŽŹšśťžźŁĄŞŻłąşĽľżŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖŘŮÚŰÜÝŢßŕáâăäĺćçčéęëěíîďđńňóôőöřůúűüýţ"


def path(namespace):
    return re.sub("^[a-z]+://[^/]+/", "", namespace)


class Value:
    """A simple type with all that it inherits."""

    def __init__(self, kind="text", least=None):
        self.kind, self.patterns, self.words = kind, [], []
        self.limits = {"minInclusive": least} if least else {}

    def text(self, names):
        named = [names[pattern] for pattern in self.patterns if pattern in names]
        others = ["~" + pattern.replace(LETTERS, "{letters}") for pattern in self.patterns if pattern not in names and pattern != ".*"]
        assert len(others) + bool(self.words) < 2, self.__dict__
        text = [named.pop(0) if named and self.kind == "text" else self.kind] + ["&" + name for name in named]
        limits = dict(self.limits)
        if "length" in limits:
            limits["minLength"] = limits["maxLength"] = limits["length"]
        for low, high, mark in (("minLength", "maxLength", "#"), ("minInclusive", "maxInclusive", "")):
            if low in limits or high in limits:
                text.append(mark + limits.get(low, "") + ".." + limits.get(high, ""))
        if "totalDigits" in limits:
            text.append(limits["totalDigits"] + "," + limits.get("fractionDigits", ""))
        return " ".join(text + others + (["=" + "|".join(self.words)] if self.words else []))


class Document:
    """The schemas of one folder, and the lines of one root element."""

    def __init__(self, folder, names):
        self.names, self.parts, self.home, self.prefixes, self.uses, self.lines = names, {}, {}, {}, {}, []
        for file in sorted(glob.glob(os.path.join(folder, "*.xsd"))):
            prefixes = dict(node for _, node in ET.iterparse(file, events=["start-ns"]))
            root = ET.parse(file).getroot()
            for part in root.iter():
                self.home[part], self.prefixes[part] = root.get("targetNamespace"), prefixes
            for part in root:
                if part.get("name"):
                    self.parts[root.get("targetNamespace"), part.tag, part.get("name")] = part

    def find(self, user, kind, name):
        """What `name` means there; nothing for a kind that all schemas know."""
        prefix, _, local = name.rpartition(":")
        return self.parts.get((self.prefixes[user].get(prefix, self.home[user]), XS + kind, local))

    def value(self, user, name):
        simple = self.find(user, "simpleType", name) if name else user.find(XS + "simpleType")
        if simple is None:
            base = name.rpartition(":")[2]
            return Value(KINDS.get(base, "whole"), LEAST.get(base))
        restriction = simple.find(XS + "restriction")
        value = self.value(restriction, restriction.get("base"))
        patterns = []
        for facet in restriction:
            kind, text = facet.tag.replace(XS, ""), facet.get("value")
            if kind == "pattern":
                patterns.append(text)
            elif kind == "enumeration":
                value.words.append(text)
            elif kind == "maxExclusive":
                value.limits["maxInclusive"] = str(int(text) - 1)
            elif kind != "annotation":
                value.limits[kind] = text
        if patterns:
            value.patterns.append("|".join(patterns))
            if simple.get("name", "").startswith("simple") and patterns != [".*"]:
                self.names.setdefault(patterns[0], re.sub("^simple|_?Type$|Type(?=_)", "", simple.get("name")))
        return value

    def add(self, level, text):
        self.lines.append("  " * level + text)

    @staticmethod
    def often(part):
        low, high = part.get("minOccurs", "1"), part.get("maxOccurs", "1").replace("unbounded", "")
        return {("1", "1"): "", ("0", "1"): "?"}.get((low, high), "{%s,%s}" % (low, high))

    def element(self, part, level):
        often, space = self.often(part), ""
        if part.get("ref"):
            target = self.find(part, "element", part.get("ref"))
            if self.home[target] != self.home[part]:
                space = " in " + path(self.home[target])
            part = target
        name, kind = part.get("name") + often, part.get("type")
        holds = self.find(part, "complexType", kind) if kind else part.find(XS + "complexType")
        if holds is None:
            value = self.value(part, kind)
            if part.get("fixed"):
                value.words = [part.get("fixed")]
            self.add(level, name + " " + value.text(self.names) + space)
        elif self.uses.get(holds, 0) > 1:
            self.add(level, name + " :" + holds.get("name") + space)
        else:
            self.add(level, name + space)
            self.inside(holds, level + 1)

    def inside(self, holds, level):
        extension = holds.find(XS + "complexContent/" + XS + "extension")
        if extension is not None:
            self.inside(self.find(extension, "complexType", extension.get("base")), level)
            holds = extension
        for attribute in holds.findall(XS + "attribute"):
            mark = "" if attribute.get("use") == "required" else "?"
            self.add(level, "@" + attribute.get("name") + mark + " " + self.value(attribute, attribute.get("type")).text(self.names))
        for group in holds:
            if group.tag == XS + "sequence" and not self.often(group):
                for part in group:
                    self.part(part, level)
            else:
                self.part(group, level)

    def part(self, part, level):
        if part.tag == XS + "element":
            self.element(part, level)
        elif part.tag in (XS + "sequence", XS + "choice"):
            self.add(level, ("&" if part.tag == XS + "sequence" else "|") + self.often(part))
            for one in part:
                self.part(one, level + 1)

    def count(self, part):
        """How often elements of the document have the same type"""
        for child in part.iter():
            targets = [self.find(child, "element", child.get("ref"))] if child.get("ref") else []
            for name in filter(None, (child.get("type"), child.get("base"))):
                targets.append(self.find(child, "complexType", name))
            for target in targets:
                if target is None:
                    continue
                isNew = target not in self.uses
                self.uses[target] = self.uses.get(target, 0) + (child.tag == XS + "element" and target.tag == XS + "complexType")
                if isNew:
                    self.count(target)

    def write(self, name):
        root = next(part for (_, tag, known), part in self.parts.items() if tag == XS + "element" and known == name)
        self.count(root)
        self.add(0, path(self.home[root]))
        self.element(root, 1)
        for shared, times in self.uses.items():
            if times > 1:
                self.add(1, ":" + shared.get("name"))
                self.inside(shared, 2)
        return self.lines


def main(folder):
    names, documents = {}, {}
    for _ in range(2):  # all patterns have their names the second time
        for inner, _, _ in sorted(os.walk(folder)):
            known = {name for _, tag, name in Document(inner, names).parts if tag == XS + "element"}
            for name in sorted(known & set(ROOTS)):
                documents[name] = Document(inner, names).write(name)
    lines = [line for name in ROOTS for line in documents[name]]
    used = set(word.lstrip("&") for line in lines for word in line.split())
    print('R"facts(')
    print("letters " + LETTERS)
    for pattern, name in sorted(names.items(), key=lambda one: one[1]):
        if name in used:
            print(name + " ~" + pattern.replace(LETTERS, "{letters}"))
    print("\n".join(lines))
    print(')facts"')


main(sys.argv[1])
