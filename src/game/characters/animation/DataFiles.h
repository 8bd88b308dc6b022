#pragma once

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "base/Xml.h"
#include "game/data/kinds/CharacterKinds.h"

// Finds, reads and writes the data files of characters. Only for the .cpp files of the classes that are stored in them.

namespace DataFiles {

/// The path of a file of the character type in the resources, such as "characters/berserk/combo.bytes".
std::string PathOf(CharacterViewType type, std::string_view file);
/// The path of the file in the configuration folder, which has the XML sources.
std::string XmlPathOf(CharacterViewType type, std::string_view file);
/// Loads content by its path in the resources.
base::Bytes Load(const std::string& path);
/// Saves to the resources folder.
void Save(const std::string& path, const base::BinaryWriter& writer);

/// Checks an ID or index from a file. Throws IndexOutOfRangeException if it is invalid.
int32_t Checked(int32_t index, size_t count);
/// Converts a value that is stored as a byte. Throws OverflowException if it is too large.
uint8_t AsByte(int64_t value);

/// Loads a handwritten source file. Throws FormatException.
base::XmlElement LoadXml(const std::string& path);

}
