#pragma once

#include <tinyxml.h>

#include <cstdlib>
#include <vector>

#include "platform/text/CString.h"

// Reads of one element. A missing element or attribute answers "" and 0.

inline CString TextOf(const TiXmlElement* element, const char* attribute) {
    return element ? element->Attribute(attribute) : nullptr;
}

inline int IntOf(const TiXmlElement* element, const char* attribute) {
    return std::atoi(TextOf(element, attribute));
}

inline int HexOf(const TiXmlElement* element, const char* attribute) {  // with or without "0x"
    return static_cast<int>(std::strtoul(TextOf(element, attribute), nullptr, 16));
}

// Hexadecimal when it begins with "0x", else decimal.
inline int NumberOf(const TiXmlElement* element, const char* attribute) {
    const CString text = TextOf(element, attribute);
    return text.Left(2).CompareNoCase("0x") == 0 ? HexOf(element, attribute) : std::atoi(text);
}

// A time of day written as hhmm, in minutes: "955" is 595.
inline short MinutesOf(const TiXmlElement* element, const char* attribute) {
    const int hhmm = IntOf(element, attribute);
    return static_cast<short>(hhmm / 100 * 60 + hhmm % 100);
}

// Child elements in order; a name narrows them.
inline std::vector<TiXmlElement*> ChildrenOf(TiXmlElement* parent, const char* name = nullptr) {
    std::vector<TiXmlElement*> children;
    for (auto* child = parent ? parent->FirstChildElement() : nullptr; child; child = child->NextSiblingElement()) {
        if (!name || child->ValueStr() == name)
            children.push_back(child);
    }
    return children;
}

inline TiXmlElement* ChildWith(TiXmlElement* parent, const char* attribute, const CString& value) {
    for (TiXmlElement* child : ChildrenOf(parent)) {
        if (TextOf(child, attribute) == value)
            return child;
    }
    return nullptr;
}
