#pragma once

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "base/Text.h"
#include "game/data/kinds/CharacterKinds.h"

#include <pugixml.hpp>

// How the files of fighters are found, read and written. Only the sources of their classes need this.

namespace DataFiles {

/// "characters/berserk/" + file.
std::string PathOf(CharacterViewType type, std::string_view file);
/// The content by its path in the resources.
base::Bytes Load(const std::string& path);
/// Into the folder of the resources.
void Save(const std::string& path, const base::BinaryWriter& writer);

/// An id or index that a file gives. Throws IndexOutOfRangeException where there is no such thing.
int32_t Checked(int32_t index, size_t count);
/// One that is written as a byte. Throws OverflowException for a larger one.
uint8_t AsByte(int64_t value);

/// A source that people write, from the folder of the configuration. Throws FormatException with its path.
pugi::xml_document LoadXml(const std::string& path);
/// Throws FormatException for an element that isn't there.
pugi::xml_node Child(const pugi::xml_node& parent, const char* name);

template <class T> T Parse(const char* text) {
    if constexpr (std::is_same_v<T, std::string>)
        return text;
    else
        return base::Parse<T>(text);
}
template <class T> T Attribute(const pugi::xml_node& node, const char* name) {
    const pugi::xml_attribute attribute = node.attribute(name);
    if (!attribute) throw base::FormatException(std::string(node.name()) + " has no " + name);
    return Parse<T>(attribute.value());
}
template <class T> T Attribute(const pugi::xml_node& node, const char* name, T otherwise) {
    const pugi::xml_attribute attribute = node.attribute(name);
    return attribute ? Parse<T>(attribute.value()) : otherwise;
}

}
